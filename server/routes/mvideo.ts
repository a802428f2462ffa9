import type { SQL } from 'drizzle-orm'
import type { ShortVideo, VideoChannel, VideoChannelSet } from '../../src/page-player/player.dto'
import type { VideoMark } from '../data/shortVideos'
import type { Call, Routes } from '../routing'
import { and, desc, eq, inArray, notInArray } from 'drizzle-orm'
import { prepareMessage } from '../chat/messages'
import { findMember } from '../data/members'
import { togglePraise } from '../data/praises'
import { follows, friendships } from '../data/relations'
import { authorTags, PRIVATE_STATUS, shortVideos, videoMarks } from '../data/shortVideos'
import { removeShortVideo } from '../moments/deletion'
import { follow } from '../members/relations'
import { isMarked, ownVideoOf, published, videoCard, videoOf, videoRecord } from '../moments/shortVideos'
import { paged } from '../paging'
import { Refusal, signedIn, success, text, whole } from '../routing'

const BATCH = 5
const LONGEST_TAG = 300

const channel = (id: number, name: string, type: string, url: string): VideoChannel =>
  ({ id, name, cid: 'mvideo', type, extra: '', platform: '', url, status: 1, active: 0 })

const navs: VideoChannel[] = [
  { ...channel(67, '推荐', 'system', 'mvideo:hots'), active: 1 },
  channel(68, '关注', 'system', 'mvideo:follows'),
  channel(69, '好友', 'system', 'mvideo:friends'),
  channel(70, '广场', 'link', 'album/index'),
]

/** Whose videos a channel shows; nothing for everybody's. */
function authorsOf({ data: { db }, member, params }: Call): SQL | undefined {
  const uid = member?.uid ?? 0
  if (params.channel === 'mvideo:follows')
    return inArray(shortVideos.uid, db.select({ uid: follows.fuid }).from(follows).where(eq(follows.uid, uid)))
  if (params.channel === 'mvideo:friends')
    return inArray(shortVideos.uid, db.select({ uid: friendships.fuid }).from(friendships).where(eq(friendships.uid, uid)))
}

/** Everybody gets a video once; what visitors have seen nobody knows, so they only have the ranking. */
function unseen(call: Call): ShortVideo[] {
  const { data, member } = call
  if (!member)
    return []
  const seen = data.db.select({ vid: videoMarks.vid }).from(videoMarks).where(and(eq(videoMarks.uid, member.uid), eq(videoMarks.kind, 'seen')))
  const rows = data.db.select().from(shortVideos)
    .where(and(published(data, member), authorsOf(call), notInArray(shortVideos.id, seen)))
    .orderBy(desc(shortVideos.addtime), desc(shortVideos.id)).limit(BATCH).all()
  rows.forEach(({ id }) => mark(call, id, 'seen'))
  return rows.map(row => videoRecord(call, row))
}

function ranked(call: Call): ShortVideo[] {
  const query = call.data.db.select().from(shortVideos).where(and(published(call.data, call.member), authorsOf(call))).orderBy(desc(shortVideos.views), desc(shortVideos.id))
  return paged(call, query.$dynamic(), BATCH).list.map(row => videoRecord(call, row))
}

function mark(call: Call, vid: number, kind: VideoMark, tag = '') {
  call.data.db.insert(videoMarks).values({ vid, uid: signedIn(call).uid, kind, tag }).onConflictDoNothing().run()
}

export const routes: Routes = {
  'mvideo/navs': (): VideoChannelSet => ({ appPush: { state: 0, url: '' }, curKey: 0, navs }),

  'mvideo/preview': call => success('', { data: { playList: whole(call.params.rank) ? ranked(call) : unseen(call) } }),

  'mvideo/love'(call) {
    const { uid } = signedIn(call)
    const stands = togglePraise(call.data, 'mvideo', videoOf(call, call.params.vid).id, uid)
    return success('', { data: { action: stands ? 'love' : 'cancel' } })
  },

  'mvideo/collect'(call) {
    const { uid } = signedIn(call)
    const { id: vid, uid: author } = videoOf(call, call.params.vid)
    if (isMarked(call, vid, 'collected')) {
      call.data.remove(videoMarks, { vid, uid, kind: 'collected' })
      return success('', { data: { action: 'cancel', author, tag: '' } })
    }
    const tag = call.data.find(authorTags, { uid, author })?.tag ?? ''
    mark(call, vid, 'collected', tag)
    return success('', { data: { action: 'collect', author, tag } })
  },

  'mvideo/tag'(call) {
    const { uid } = signedIn(call)
    const { data, params } = call
    const { id: vid, uid: author } = videoOf(call, params.vid)
    const tag = text(params.tag).slice(0, LONGEST_TAG)
    if (!tag || !data.change(videoMarks, { vid, uid, kind: 'collected' }, { tag }))
      throw new Refusal(tag ? '请先收藏该视频' : '请输入标签')
    if (whole(params.autoTag))
      data.db.insert(authorTags).values({ uid, author, tag }).onConflictDoUpdate({ target: [authorTags.uid, authorTags.author], set: { tag } }).run()
    return success('标签已保存')
  },

  /** Prepares a message that the member then sends to conversations of their choice. */
  'mvideo/share'(call) {
    const me = signedIn(call)
    const { id: vid } = videoOf(call, call.params.vid)
    mark(call, vid, 'shared')
    const { id } = prepareMessage(call.data, me, videoCard(call, me, vid))
    return success('', { data: { message: { id } } })
  },

  'mvideo/disable'(call) {
    call.data.change(shortVideos, { id: ownVideoOf(call).id }, { status: PRIVATE_STATUS })
    return success('已设为私密')
  },

  'mvideo/remove'(call) {
    removeShortVideo(call.data, ownVideoOf(call))
    return success('已删除')
  },

  'mvideo/follow'(call) {
    const me = signedIn(call)
    const author = findMember(call.data, whole(call.params.uid))
    if (!author)
      throw new Refusal('用户不存在')
    const on = !whole(call.params.unfollow)
    follow(call.data, me, author, on)
    return success(on ? '关注成功' : '已取消关注')
  },
}
