import { and, desc, eq, gt, inArray, isNull, notInArray, or } from 'drizzle-orm'
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core'
import type { Moment, MomentComment, MomentReply } from '../../src/components/moments/moment/moment.dto'
import { STORED_ORIGIN } from '../base/addresses'
import type { Data } from '../base/database'
import { timeText } from '../base/dates'
import { nameFor } from '../chat/messages'
import type { Comment } from '../data/comments'
import { comments, countComments, readableBy } from '../data/comments'
import type { Member } from '../data/members'
import { findMember, memberSettings, members } from '../data/members'
import type { MomentRow } from '../data/moments'
import { moments } from '../data/moments'
import { countText, praises } from '../data/praises'
import { blocks, friendships } from '../data/relations'
import type { Call } from '../routing'
import { Refusal, signedIn, whole } from '../routing'

/** uid of the sample member who reviews public moments */
const REVIEWER = 1

export const isReviewer = (member?: Member) => member?.uid === REVIEWER

export function checkReviewer(call: Call, refusal?: ConstructorParameters<typeof Refusal>[1]) {
  if (!isReviewer(signedIn(call)))
    throw new Refusal('您无权作此操作', refusal)
}

export const mayManage = (moment: MomentRow, member?: Member) => moment.uid === member?.uid || isReviewer(member)

/** Friends whose friends-only moments a member can see: not blocked on either side, and with an open album. */
export function friendsWithOpenAlbum({ db }: Data, uid: number) {
  return db.select({ uid: friendships.fuid }).from(friendships)
    .leftJoin(blocks, or(and(eq(blocks.uid, uid), eq(blocks.fuid, friendships.fuid)), and(eq(blocks.fuid, uid), eq(blocks.uid, friendships.fuid))))
    .leftJoin(memberSettings, eq(memberSettings.uid, friendships.fuid))
    .where(and(eq(friendships.uid, uid), isNull(blocks.uid), or(isNull(memberSettings.album_open), eq(memberSettings.album_open, 1))))
}

/** A condition that leaves out works of authors who are banned or have blocked the viewer. */
export function isByVisibleAuthor({ db }: Data, author: SQLiteColumn, member?: Member) {
  const banned = db.select({ uid: members.uid }).from(members).where(eq(members.banned, true))
  const closed = member && db.select({ uid: blocks.uid }).from(blocks).where(eq(blocks.fuid, member.uid))
  return and(notInArray(author, banned), closed && notInArray(author, closed))
}

/** Whether a shared moment may reveal only its author, because it is visible to the author's friends only. */
export const isConfidential = ({ insquare, uid }: MomentRow, sender: Member) => !insquare && uid !== sender.uid

/** A condition for the moments that a member may see. */
export function visibleTo(data: Data, member?: Member) {
  const published = and(gt(moments.status, 0), isByVisibleAuthor(data, moments.uid, member))
  const inSquare = eq(moments.insquare, true)
  if (!member)
    return and(published, inSquare)
  const { uid } = member
  const shown = and(published, or(inSquare, inArray(moments.uid, friendsWithOpenAlbum(data, uid))))
  return or(eq(moments.uid, uid), shown)
}

/** Finds a moment; undefined if the member may not see it. */
export function findMoment(data: Data, member: Member | undefined, aid: number): MomentRow | undefined {
  return data.db.select().from(moments).where(and(eq(moments.id, aid), isReviewer(member) ? undefined : visibleTo(data, member))).get()
}

/** Finds a moment; throws if the caller may not see it. */
export function momentOf({ data, member }: Call, aid: unknown): MomentRow {
  const moment = findMoment(data, member, whole(aid))
  if (moment)
    return moment
  // Shared links to friends-only moments reach other members too, who get their own message.
  const published = and(eq(moments.id, whole(aid)), gt(moments.status, 0), isByVisibleAuthor(data, moments.uid, member))
  const exists = data.db.select({ id: moments.id }).from(moments).where(published).get()
  throw new Refusal(exists ? '该动态仅作者的好友可见' : '该动态不存在或已删除', { redirect: '' })
}

export const momentUrl = (aid: number) => `${STORED_ORIGIN}/#/page-album/detail?aid=${aid}`

function authorRecord(data: Data, viewer: Member | undefined, uid: number) {
  const member = findMember(data, uid)
  const nickname = member && viewer ? nameFor(data, viewer, member) : member?.nickname ?? ''
  return { uid, nickname, avatar: member?.avatar ?? '' }
}

const hasPraised = (data: Data, viewer: Member | undefined, type: 'album' | 'comment', aid: number) =>
  viewer !== undefined && data.count(praises, { type, aid, uid: viewer.uid }) > 0

/** Unpublished comments are visible only to their authors, and show their review status in place of the date. */
const replyRecord = (data: Data, viewer: Member | undefined, { id, uid, content, status, addtime }: Comment): MomentReply =>
  ({ id, ...authorRecord(data, viewer, uid), content, datetime: status === 1 ? timeText(addtime) : status ? '已拒绝' : '审核中' })

/** Top-level comments without their replies, the newest first. */
export function commentsBelow({ db }: Data, viewer: Member | undefined, { type, aid }: Pick<Comment, 'type' | 'aid'>) {
  const isTop = and(eq(comments.type, type), eq(comments.aid, aid), eq(comments.cid, 0))
  return db.select().from(comments).where(and(isTop, readableBy(viewer?.uid))).orderBy(desc(comments.id)).$dynamic()
}

function latestComment(data: Data, viewer: Member | undefined, aid: number): Moment['comments'] {
  const latest = commentsBelow(data, viewer, { type: 'album', aid }).limit(1).get()
  if (!latest)
    return { id: 0, uid: 0, nickname: '', avatar: '', content: '', datetime: '', praised: false }
  return { ...replyRecord(data, viewer, latest), praised: hasPraised(data, viewer, 'comment', latest.id) }
}

export function momentRecord(data: Data, viewer: Member | undefined, moment: MomentRow): Moment {
  const { id, uid, content, pics, vid, poster, shape, position, tags, status, insquare, cid, addtime } = moment
  const praisers = data.rows(praises, { type: 'album', aid: id }).map(praise => authorRecord(data, viewer, praise.uid))
  return {
    id,
    ...authorRecord(data, viewer, uid),
    profiles: [],
    bio: findMember(data, uid)?.bio ?? '',
    content,
    pics,
    vid,
    poster,
    ...shape > 0 && { shape },
    position: position ? { ...position, status: 1, distance: '' } : { status: 0, name: '', address: '', latitude: 0, longitude: 0, distance: '' },
    location: position?.name ?? '',
    tags: tags ? tags.split('|') : [],
    datetime: timeText(addtime),
    status,
    insquare: Number(insquare),
    praise: countText(praisers.length),
    praised: praisers.some(praiser => praiser.uid === viewer?.uid),
    pralog: Object.fromEntries(praisers.map(({ uid, nickname }) => [uid, { uid, nickname }])),
    comment: countComments(data, 'album', id),
    comments: latestComment(data, viewer, id),
    url: momentUrl(id),
    cid,
  }
}

/** A comment with its replies in order. */
export function commentRecord(data: Data, viewer: Member | undefined, comment: Comment): MomentComment {
  const replies = data.db.select().from(comments).where(and(eq(comments.cid, comment.id), readableBy(viewer?.uid))).orderBy(comments.id).all()
  return {
    ...replyRecord(data, viewer, comment),
    praise: countText(data.count(praises, { type: 'comment', aid: comment.id })),
    praised: hasPraised(data, viewer, 'comment', comment.id),
    comment: replies.length,
    comments: replies.map(reply => replyRecord(data, viewer, reply)),
  }
}

/** The comments below a moment, the newest first. */
export function commentRecords(data: Data, viewer: Member | undefined, aid: number): MomentComment[] {
  return commentsBelow(data, viewer, { type: 'album', aid }).all().map(comment => commentRecord(data, viewer, comment))
}
