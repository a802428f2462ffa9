/*
 * Turns a draft into a stored moment and supplies the settings of the post page. `publishMoment`
 * takes text and pictures either from `readForwarded` or from `readOwn`, which return the same
 * shape, then adds video, place, topics and category. Refusals come before the insert, so a
 * refused draft leaves no row. `checkText` runs last because it needs the new id.
 */
import { and, count, eq, gt } from 'drizzle-orm'
import type { MomentPostSettings } from '../../src/page-album/post/momentPost.dto'
import { attachmentUrl } from '../base/addresses'
import { DAY, now } from '../base/dates'
import { cleanText, escapeText } from '../chat/chatHtml'
import { findMember } from '../data/members'
import { momentCategories, moments } from '../data/moments'
import { uploads } from '../data/uploads'
import { rightsOf } from '../members/memberGroups'
import { checkText } from '../moderation/flaggedTexts'
import type { Call } from '../routing'
import { isRecord, Refusal, signedIn, text, whole } from '../routing'
import { mediaType, ownPicture } from '../site/uploads'
import { isConfidential, momentOf } from './moments'

export const topics = ['风景', '旅行', '美食', '萌宠', '手作', '随手拍']

const MAX_TEXT_LENGTH = 5000
const MAX_PICTURES = 9
const MAX_TOPICS = 3

/** How many moments the member can still publish in the square within 24 hours. */
export function squareLimit(call: Call): number {
  const { data } = call
  const member = signedIn(call)
  // The window is the last 24 hours, not the calendar day. Only stored rows count, so deleting a
  // moment frees its share.
  const today = data.db.select({ count: count() }).from(moments).where(and(eq(moments.uid, member.uid), eq(moments.insquare, true), gt(moments.addtime, now() - DAY))).get()
  // With a right to 3 and 2 published, 1 is left. With 5 published the difference is -2, which
  // becomes 0.
  return Math.max(0, (rightsOf(member).squareLimit ?? 0) - (today?.count ?? 0))
}

export function postSettings(call: Call): MomentPostSettings {
  const { uid, nickname, avatar } = signedIn(call)
  return {
    title: '发表动态',
    member: { uid, nickname, avatar },
    agreement: '发布即表示同意社区公约：友善发言，不发布违法、侵权的内容。',
    location: true,
    square: true,
    squareLimit: squareLimit(call),
    summarylen: 60,
    tags: topics,
  }
}

/**
 * A missing place or a status other than 1 means no place and gives null, while a place with
 * unusable coordinates refuses the whole post.
 */
export function readPlace(value: unknown) {
  if (!isRecord(value) || whole(value.status) !== 1)
    return null
  const [latitude, longitude] = [Number(value.latitude), Number(value.longitude)]
  if (!Number.isFinite(latitude) || !Number.isFinite(longitude))
    throw new Refusal('位置信息无效')
  return { name: text(value.name).slice(0, 100), address: text(value.address).slice(0, 200), latitude, longitude }
}

/** The topics among texts that are joined by "|". */
export const readTopics = (value: unknown) => text(value).split('|').filter(tag => topics.includes(tag)).slice(0, MAX_TOPICS).join('|')

/** The upload with this id; throws unless it is a video of the member. */
export function ownVideo(call: Call, vid: unknown) {
  // Searching by owner as well as id makes another member's upload look the same as a missing one.
  const upload = call.data.find(uploads, { id: whole(vid), uid: signedIn(call).uid })
  if (!upload || !(/^https?:/.test(upload.path) || mediaType(upload.path).startsWith('video/')))
    throw new Refusal('视频不存在，请重新上传')
  return upload
}

/** The content of a forwarded moment. A confidential one is only linked. */
function readForwarded(call: Call, content: string, thumbs: unknown[]) {
  // `momentOf` throws if the caller can't see the source, so nobody can forward a moment by
  // guessing its id.
  const source = momentOf(call, isRecord(call.params.data) ? call.params.data.forwardAlbumId : 0)
  // The submitted text is discarded here, since it may quote the friends-only moment. Only this
  // branch keeps the source's id.
  if (isConfidential(source, signedIn(call)))
    return { content: `<p>转发自 @${escapeText(findMember(call.data, source.uid)?.nickname ?? '好友')} 的动态，点击查看</p>`, pics: [], shape: 0, source: source.id }
  // Filtering the source's own pictures, not `thumbs`, keeps out addresses that the source doesn't
  // have.
  return { content: cleanText(content), pics: source.pics.filter(address => thumbs.includes(address)), shape: source.shape, source: 0 }
}

function readOwn(call: Call, content: string, thumbs: unknown[]) {
  const paths = thumbs.map(path => ownPicture(call, path))
  const [path, ...others] = paths
  // The shape is looked up only for a lone picture. With none or several, `single` is undefined
  // and the shape becomes 0.
  const single = path && !others.length ? call.data.find(uploads, { path }) : undefined
  // Escaping must come first, or the inserted `<br>` would be escaped as well.
  return { content: escapeText(content).replace(/\r?\n/g, '<br>'), pics: paths.map(attachmentUrl), shape: shapeOf(single), source: 0 }
}

/** Height divided by width, 0 when unknown. */
function shapeOf(upload?: typeof uploads.$inferSelect): number {
  // An upload 1200 wide and 1600 high gives about 1.33. A width of 0 gives 0 instead of a division
  // by zero.
  return upload?.width ? upload.height / upload.width : 0
}

export function publishMoment(call: Call) {
  const { uid } = signedIn(call)
  const { data, params } = call
  const draft = isRecord(params.data) ? params.data : {}
  // Pictures beyond the ninth are dropped without a refusal, unlike text that is too long.
  const thumbs = Array.isArray(params.thumbs) ? params.thumbs.slice(0, MAX_PICTURES) : []
  const written = text(draft.content)
  if (written.length > MAX_TEXT_LENGTH)
    throw new Refusal('动态内容过长')

  const { content, pics, shape, source } = whole(draft.forwardAlbumId) ? readForwarded(call, written, thumbs) : readOwn(call, written, thumbs)
  const vid = whole(draft.vid)
  const video = vid ? ownVideo(call, vid) : undefined
  if (!content && !pics.length && !video)
    throw new Refusal('先说点什么吧~')

  const insquare = whole(draft.insquare) === 1
  // The quota matters only for the square; moments for friends are not limited here.
  if (insquare && !squareLimit(call))
    throw new Refusal('您可同步到广场的额度不足')
  const cid = whole(draft.cid)
  // Topics are kept only in the square. A category that isn't the member's own is not found, so
  // `cid` is left undefined.
  const { id } = data.add(moments, {
    uid,
    content,
    pics,
    vid,
    source,
    poster: video?.poster && attachmentUrl(video.poster),
    shape: video ? shapeOf(video) : shape,
    position: readPlace(params.position),
    tags: insquare ? readTopics(draft.tags) : '',
    insquare,
    cid: data.find(momentCategories, { id: cid, uid })?.id,
    addtime: now(),
  })
  checkText(data, { source: 'album', aid: id, uid, input: content })
}
