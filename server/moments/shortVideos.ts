/*
 * Decides who may watch a video and builds the records that lists and the player show. A short
 * video shares its id with an upload, which holds the address of the file. playerOf first looks
 * for a short video that the caller may see through findVideo, and otherwise falls back to the
 * bare upload, which opens for its uploader and for those it was sent to. videoRecord fills in the
 * author, the counters and the caller's own marks, and shareOf derives the share data from that
 * finished record.
 */
import { and, eq, or } from 'drizzle-orm'
import type { PlayerReply, ShortVideo, VideoShare } from '../../src/page-player/player.dto'
import { attachmentUrl, STORED_ORIGIN } from '../base/addresses'
import type { Data } from '../base/database'
import { timeText } from '../base/dates'
import { receivedInMergedRecord } from '../chat/forwarding'
import { linkCard } from '../chat/linkCards'
import { nameFor } from '../chat/messages'
import { countComments } from '../data/comments'
import type { NewMessage } from '../data/conversations'
import { messages, participants } from '../data/conversations'
import type { Member } from '../data/members'
import { findMember } from '../data/members'
import { moments } from '../data/moments'
import { praises } from '../data/praises'
import type { ShortVideoRow, VideoMark } from '../data/shortVideos'
import { PUBLIC_STATUS, shortVideos, videoMarks } from '../data/shortVideos'
import { uploads } from '../data/uploads'
import type { Call } from '../routing'
import { Refusal, signedIn, whole } from '../routing'
import { isByVisibleAuthor, visibleTo } from './moments'

/**
 * One refusal covers both a missing video and one that the caller may not see, so the reply
 * doesn't tell the two apart.
 */
const gone = () => new Refusal('该视频不存在或已删除', { redirect: '' })

/** A condition for videos that appear in the public channels. */
export const published = (data: Data, member?: Member) => and(eq(shortVideos.status, PUBLIC_STATUS), isByVisibleAuthor(data, shortVideos.uid, member))

/** Finds a published short video, or an own one; undefined if the caller may not see it. */
export function findVideo({ data, member }: Call, vid: unknown): ShortVideoRow | undefined {
  // For visitors this is undefined, and `or` leaves out undefined conditions, so just the
  // published videos remain.
  const mine = member && eq(shortVideos.uid, member.uid)
  // The member's own videos are matched without a look at the status, so authors still find the
  // ones they have hidden.
  return data.db.select().from(shortVideos).where(and(eq(shortVideos.id, whole(vid)), or(mine, published(data, member)))).get()
}

/**
 * Throws instead of returning undefined, so callers can use the row without a check of their own.
 */
export function videoOf(call: Call, vid: unknown): ShortVideoRow {
  const video = findVideo(call, vid)
  if (!video)
    throw gone()
  return video
}

/**
 * The id comes from the call's parameters. A video that the caller can't see is refused as gone by
 * videoOf; one that is visible but belongs to somebody else gets the refusal below.
 */
export function ownVideoOf(call: Call): ShortVideoRow {
  const { uid } = signedIn(call)
  const video = videoOf(call, call.params.vid)
  if (video.uid !== uid)
    throw new Refusal('您无权作此操作')
  return video
}

/**
 * Visitors have no marks, so the answer for them is false without a query.
 */
export function isMarked({ data, member }: Pick<Call, 'data' | 'member'>, vid: number, kind: VideoMark) {
  return member !== undefined && data.count(videoMarks, { vid, uid: member.uid, kind }) > 0
}

/**
 * An upload has a single path, so all three quality fields carry the same address. A missing
 * upload row doesn't throw here.
 */
function addressesOf(data: Data, id: number) {
  const address = attachmentUrl(data.find(uploads, { id })?.path ?? '')
  return { videourl: address, videohd: address, videosd: address }
}

/** A video as lists show it, without the fields that only the player needs. */
export function videoRecord(call: Pick<Call, 'data' | 'member'>, { id, uid, subtitle, summary, poster, status, views, advert, addtime }: ShortVideoRow): ShortVideo {
  // Runs several queries for each video, so the cost of a list grows with its page size. An author
  // who can't be found leaves the name, avatar and bio empty instead of failing the whole list.
  const { data, member } = call
  const author = findMember(data, uid)
  return {
    id,
    uid,
    nickname: author && member ? nameFor(data, member, author) : author?.nickname ?? '',
    avatar: author?.avatar ?? '',
    bio: author?.bio ?? '',
    ...addressesOf(data, id),
    poster: attachmentUrl(poster),
    subtitle,
    summary,
    views,
    comments: countComments(data, 'mvideo', id),
    loves: data.count(praises, { type: 'mvideo', aid: id }),
    collection: data.count(videoMarks, { vid: id, kind: 'collected' }),
    shares: data.count(videoMarks, { vid: id, kind: 'shared' }),
    loved: member !== undefined && data.count(praises, { type: 'mvideo', aid: id, uid: member.uid }) > 0,
    collected: isMarked(call, id, 'collected'),
    shared: isMarked(call, id, 'shared'),
    datetime: timeText(addtime),
    shortTime: timeText(addtime),
    mStatus: status,
    ...advert && { advShow: true, advData: advert },
  }
}

/**
 * shareOf builds links with this prefix and videoInLink recognizes them by it, so both must keep
 * using the same one. With id 12 the link ends in `vid=12`, and cutting off the prefix gives 12
 * back.
 */
const playerLink = `${STORED_ORIGIN}/#/page-player/index?vid=`

const shareOf = ({ id, nickname, subtitle, summary, poster }: ShortVideo): VideoShare =>
  ({ title: subtitle || `${nickname}的视频`, url: `${playerLink}${id}`, cover: poster, desc: summary })

/** The id of the video that a link leads to, 0 for other links. */
export const videoInLink = (link: string) => link.startsWith(playerLink) ? whole(link.slice(playerLink.length)) : 0

/** A message that links to a video. Its `vid` lets the receivers watch a video that isn't published. */
export function videoCard(call: Call, me: Member, vid: number): NewMessage {
  // playerOf throws if the sender can't watch the video, so nobody can pass on access that they
  // don't have.
  const { shareinfo, microVideo } = playerOf(call, vid)
  // The later `url` replaces the web link from shareinfo with the page inside the app.
  const card = linkCard({ ...shareinfo, url: `player/index?vid=${vid}` }, me)
  // A short video from the channels gets 0, as the message needn't grant access to it. For an
  // upload the id is stored, and wasSentTo later finds it in `messages.vid`.
  return { ...card, vid: microVideo ? 0 : vid, special: { ...card.special!, simpleContent: '[视频]' } }
}

/** The player's data for a published video, or for an upload from a message or moment. */
export function playerOf(call: Call, vid: number): PlayerReply {
  // A short video that is hidden from the caller also ends up in uploadPlayer. Those who received
  // it in a message or moment can therefore still watch it, but without author, texts and
  // counters.
  const row = findVideo(call, vid)
  return row ? channelPlayer(call, row) : uploadPlayer(call, vid)
}

function channelPlayer(call: Call, row: ShortVideoRow): PlayerReply {
  const isMember = call.member !== undefined
  const video = videoRecord(call, row)
  return { title: '短视频', autoplay: true, downable: true, microVideo: true, publishable: isMember, commentable: isMember, viewauthor: true, video, shareinfo: shareOf(video) }
}

/** Whether the member can see the video in a message or moment. */
function wasSentTo({ data, member }: Call, vid: number) {
  // Visitors can qualify through a moment alone, because messages need a participant.
  const inMoment = data.db.select({ id: moments.id }).from(moments).where(and(eq(moments.vid, vid), visibleTo(data, member))).limit(1).get()
  if (inMoment || !member)
    return inMoment !== undefined
  // Being a participant of the conversation is enough. The merged records are searched only when
  // no message carries the video directly.
  return data.db.select({ id: messages.id }).from(messages)
    .innerJoin(participants, and(eq(participants.key, messages.key), eq(participants.uid, member.uid)))
    .where(eq(messages.vid, vid)).limit(1).get() !== undefined || receivedInMergedRecord(data, member.uid, vid)
}

function uploadPlayer(call: Call, vid: number): PlayerReply {
  const { data, member } = call
  const upload = data.find(uploads, { id: vid })
  // A visitor's uid is undefined and never equals the uploader's, so for visitors wasSentTo
  // decides.
  if (!upload || (upload.uid !== member?.uid && !wasSentTo(call, vid)))
    throw gone()
  // The player's type wants a full record, but an upload has no author page, texts or counters, so
  // those fields hold neutral values.
  const video: ShortVideo = {
    id: vid,
    uid: 0,
    nickname: '',
    avatar: '',
    bio: '',
    ...addressesOf(data, vid),
    poster: upload.poster && attachmentUrl(upload.poster),
    subtitle: '',
    summary: '',
    views: 0,
    comments: 0,
    loves: 0,
    collection: 0,
    shares: 0,
    loved: false,
    collected: false,
    shared: false,
    datetime: '',
    mStatus: 0,
  }
  // shareOf takes the title from the subtitle or the nickname, and an upload has neither, so a
  // fixed title replaces it. Link and cover stay.
  const shareinfo = { ...shareOf(video), title: '视频' }
  // videoCard reads `microVideo: false` as the sign that the message has to carry the video's id.
  return { title: '视频播放', autoplay: true, downable: true, microVideo: false, publishable: false, commentable: false, viewauthor: false, video, shareinfo }
}
