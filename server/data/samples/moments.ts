/*
 * Generates moments, their categories, comments and likes for sample members 1 to 7. Written
 * moments are mixed with one moment for each sample picture and video, then sampleMoments gives
 * them ids, times and readers. The seeds run the generators again for each table, and the rows
 * still refer to each other correctly because the random numbers start from fixed seeds. Adding,
 * removing or reordering a draw therefore changes the samples that follow it.
 */
import { seed } from '../../base/seed'
import { seededRandom } from '../../base/seededRandom'
import { comments } from '../comments'
import { momentCategories, moments } from '../moments'
import { praises } from '../praises'
import { samplePictures, sampleVideos } from './media'
import { contentInReview } from './momentReviews'
import { answerTexts, momentPlaces, momentTexts, commentTexts } from './momentTexts'

type NewRow<Table extends { $inferInsert: object }> = Table['$inferInsert']

/**
 * Must stay the consecutive numbers from 1, since the author of a video is computed as index %
 * authors.length + 1.
 */
const authors = [1, 2, 3, 4, 5, 6, 7]
/** Members who also publish some moments only for friends; all others are public. */
const friends = [1, 2, 3, 4]

/**
 * The first match wins, so the pattern that fits every name has to stay last.
 */
const topics: [RegExp, string][] = [
  [/cat/, '萌宠'],
  [/knit/, '手作'],
  [/latte|tea|citrus|oranges|dumplings|tangyuan|noodles|macarons/, '美食'],
  [/./, '风景'],
]

const categories = [
  { id: 1, uid: 1, name: '日常', place: 1 },
  { id: 2, uid: 1, name: '旅行', place: 2 },
  { id: 3, uid: 1, name: '美食', place: 3 },
  { id: 4, uid: 2, name: '工作', place: 1 },
  { id: 5, uid: 2, name: '生活', place: 2 },
]

/**
 * Line breaks are replaced last, or the brackets of <br> would be escaped too.
 */
const html = (text: string) => text.replaceAll('<', '&lt;').replaceAll('>', '&gt;').replaceAll('\n', '<br>')

/**
 * Strips both the folders and the extension: 'samples/pictures/latte.webp' becomes 'latte'.
 */
const nameOf = (address: string) => address.replace(/^.*\/|\.\w+$/g, '')

/**
 * Height divided by width, so 900 by 1200 gives 1.33. A moment with several pictures or none has
 * no single shape and gets 0.
 */
function shapeOf({ pics, poster }: { pics: string[], poster?: string }): number {
  const shown = poster ? sampleVideos.find(video => video.poster === poster) : samplePictures.find(({ file }) => pics.length === 1 && file === pics[0])
  return shown ? shown.height / shown.width : 0
}

const topicOf = (address: string) => topics.find(([pattern]) => pattern.test(nameOf(address)))?.[1] ?? ''

/** Grows from ten minutes to more than a year. */
const secondsAgo = (index: number) => Math.round(600 * 1.18 ** index)

/** All sample moments, the newest first. */
function sampleAuthoredPosts() {
  const random = seededRandom(11)
  const author = () => authors[random(authors.length)]!
  // Picture names become file addresses here; a name without a sample picture throws.
  const pictures = momentTexts.map(({ text, ...post }) => ({
    content: html(text),
    ...post,
    pics: 'pics' in post ? post.pics.map(name => samplePictures.find(({ file }) => nameOf(file) === name)!.file) : [],
  }))
  const single = samplePictures.map(({ file, caption }) => ({ uid: author(), content: caption, pics: [file], tags: topicOf(file) }))
  // `vid` and the author follow the same formulas as the rows of the short video samples, so a
  // moment and its video belong to the same member.
  const videos = sampleVideos.map(({ poster, caption }, index) => ({ uid: index % authors.length + 1, content: caption, vid: index + 1, poster, pics: [], tags: topicOf(poster) }))

  // Pictures that a moment above shows already come last.
  const isShown = (file: string) => pictures.some(({ pics }) => pics.includes(file))
  // Shuffles by drawing one sort key per post beforehand; drawing inside the comparison would give
  // the sort contradictory answers.
  const fresh = [...single.filter(({ pics }) => !isShown(pics[0]!)), ...videos]
    .map(post => ({ post, order: random(1000) }))
    .sort((a, b) => a.order - b.order)
    .map(({ post }) => post)
  // Puts one fresh post behind each written one. The slice is empty once the fresh posts run out,
  // so no undefined gets into the list.
  const recent = pictures.flatMap((post, index) => [post, ...fresh.slice(index, index + 1)])
  return [...recent, ...fresh.slice(pictures.length), ...single.filter(({ pics }) => isShown(pics[0]!))]
}

/** About sixty moments with comments and likes, up to the given time in milliseconds. */
export function sampleMoments(now: number) {
  const random = seededRandom(7)
  const all = sampleAuthoredPosts()
  const found = {
    categories,
    moments: [] as NewRow<typeof moments>[],
    comments: [] as NewRow<typeof comments>[],
    praises: [] as NewRow<typeof praises>[],
  }

  // The list runs from new to old, so ids count down: the newest moment has the highest id and the
  // oldest has 1.
  all.forEach(({ uid, ...post }, index) => {
    const id = all.length - index
    const addtime = Math.floor(now / 1000) - secondsAgo(index)
    // Members outside `friends` skip the draw and are always public; for the others about one
    // moment in four is for friends, and only friends then like or comment on it.
    const insquare = !friends.includes(uid) || random(4) > 0
    const own = categories.filter(category => category.uid === uid)
    const placeName = 'place' in post ? post.place : ''
    const readers = (insquare ? authors : friends).filter(reader => reader !== uid)
    // A member without categories has an empty `own`, so cid becomes 0.
    found.moments.push({
      ...post,
      shape: shapeOf(post),
      id,
      uid,
      addtime,
      insquare,
      position: momentPlaces.find(({ name }) => name === placeName) ?? (random(5) ? null : momentPlaces[random(momentPlaces.length)]),
      cid: own[random(own.length)]?.id ?? 0,
      views: 20 + random(400),
    })
    found.praises.push(...readers.filter(() => random(2)).map(reader => ({ type: 'album' as const, aid: id, uid: reader })))
    talk(id, uid, addtime, readers.slice(0, random(4)))
  })

  function talk(aid: number, author: number, addtime: number, readers: number[]) {
    // Ids run on across all moments. The returned id becomes the cid of the author's answer, while
    // 0 marks a comment on the moment itself.
    const add = (uid: number, cid: number, content: string) => {
      const id = found.comments.length + 1
      // Comments come one to nine minutes after the moment. The newest moment is ten minutes old,
      // so none lies in the future.
      found.comments.push({ id, type: 'album', aid, cid, uid, content, addtime: addtime + 60 * (id % 9 + 1) })
      return id
    }
    for (const reader of readers) {
      const id = add(reader, 0, commentTexts[random(commentTexts.length)]!)
      if (random(3) === 0)
        add(author, id, answerTexts[random(answerTexts.length)]!)
    }
  }

  return found
}

/** Comments on the sample videos, and likes. */
function sampleVideoComments(now: number) {
  const random = seededRandom(3)
  const found = { comments: [] as NewRow<typeof comments>[], praises: [] as NewRow<typeof praises>[] }
  sampleVideos.forEach((_, index) => {
    const work = { type: 'mvideo' as const, aid: index + 1 }
    const readers = authors.filter(uid => uid !== index % authors.length + 1)
    found.praises.push(...readers.filter(() => random(3)).map(uid => ({ ...work, uid })))
    // Starts at reader 0 to 2 and ends before reader 2 to 5, so a video has between none and five
    // comments. They are ten minutes apart, the first 90 minutes old.
    readers.slice(random(3), 2 + random(4)).forEach((uid, place) =>
      found.comments.push({ ...work, uid, content: commentTexts[random(commentTexts.length)]!, addtime: Math.floor(now / 1000) - 600 * (9 - place) }))
  })
  return found
}

const momentsUntilNow = () => sampleMoments(Date.now())
const inReviewUntilNow = () => contentInReview(Date.now())
const videoCommentsUntilNow = () => sampleVideoComments(Date.now())

export const seeds = [
  seed(moments, () => [...momentsUntilNow().moments, ...inReviewUntilNow().moments]),
  seed(momentCategories, () => momentsUntilNow().categories),
  seed(comments, () => [...momentsUntilNow().comments, ...videoCommentsUntilNow().comments, ...inReviewUntilNow().comments]),
  seed(praises, () => [...momentsUntilNow().praises, ...videoCommentsUntilNow().praises]),
]
