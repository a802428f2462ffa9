/*
 * Builds the page of one member's videos, with profile, counters, tags and a page of the list. Two
 * members matter throughout: the author whose page it is, and the caller who looks at it. inTab
 * turns the requested tab into a condition, and videosOf combines it with what the caller may see
 * before it pages the result. authorPage puts everything together and gives tags just to the
 * owner.
 */
import type { SQL } from 'drizzle-orm'
import { and, count, desc, eq, inArray, ne, or } from 'drizzle-orm'
import type { AuthorVideoReply, ShortVideo } from '../../src/page-player/player.dto'
import { attachmentUrl, staticUrl } from '../base/addresses'
import { nameFor } from '../chat/messages'
import type { Member } from '../data/members'
import { memberSettingsOf } from '../data/members'
import { praises } from '../data/praises'
import { follows } from '../data/relations'
import { PUBLIC_STATUS, shortVideos, videoMarks } from '../data/shortVideos'
import { paged } from '../paging'
import type { Call } from '../routing'
import { text } from '../routing'
import { published, videoRecord } from './shortVideos'

/** The app takes a shorter page for the last one. */
const PAGE_SIZE = 15

/** The videos of a tab. Other members only get the public ones. */
function inTab({ data: { db }, member, params }: Call, { uid }: Member): SQL | undefined {
  // The tab counts only on one's own page. If member 2 asks for `hidden` on the page of member 4,
  // the tab is dropped and the last return applies, with the public videos.
  const tab = member?.uid === uid ? text(params.show) : ''
  if (tab === 'hidden')
    return and(eq(shortVideos.uid, uid), ne(shortVideos.status, PUBLIC_STATUS))
  // Loved and collected videos may belong to other authors, so these tabs don't filter by author.
  // They don't check visibility either; videosOf does.
  if (tab === 'love')
    return inArray(shortVideos.id, db.select({ id: praises.aid }).from(praises).where(and(eq(praises.type, 'mvideo'), eq(praises.uid, uid))))
  if (tab === 'collection') {
    const tag = text(params.tag)
    // Without a tag the third condition is undefined and `and` leaves it out, so the whole
    // collection is returned.
    const kept = and(eq(videoMarks.uid, uid), eq(videoMarks.kind, 'collected'), tag ? eq(videoMarks.tag, tag) : undefined)
    return inArray(shortVideos.id, db.select({ id: videoMarks.vid }).from(videoMarks).where(kept))
  }
  return and(eq(shortVideos.uid, uid), eq(shortVideos.status, PUBLIC_STATUS))
}

export function videosOf(call: Call, author: Member): ShortVideo[] {
  const { data, member } = call
  const mine = member && eq(shortVideos.uid, member.uid)
  // A loved video that its author has hidden since drops out here, while the caller's own hidden
  // ones stay. The id as second key keeps the order of videos with equal times fixed from page to
  // page.
  const query = data.db.select().from(shortVideos).where(and(inTab(call, author), or(mine, published(data, member)))).orderBy(desc(shortVideos.addtime), desc(shortVideos.id))
  return paged(call, query.$dynamic(), PAGE_SIZE).list.map(row => videoRecord(call, row))
}

function tagsOf({ data: { db } }: Call, uid: number): string[] {
  // Videos collected without a tag would otherwise add an empty entry to the list.
  const kept = and(eq(videoMarks.uid, uid), eq(videoMarks.kind, 'collected'), ne(videoMarks.tag, ''))
  return db.selectDistinct({ tag: videoMarks.tag }).from(videoMarks).where(kept).all().map(({ tag }) => tag)
}

export function authorPage(call: Call, author: Member): AuthorVideoReply {
  const { data, member } = call
  const { uid, avatar, bio } = author
  const isMine = uid === member?.uid
  const nickname = member ? nameFor(data, member, author) : author.nickname
  const cover = memberSettingsOf(data, uid).albumbgurl
  // Counts the praises that the author's videos have received, not those the author has given. The
  // type is needed because `aid` alone could also match something other than a video.
  const loves = data.db.select({ count: count() }).from(praises)
    .innerJoin(shortVideos, eq(shortVideos.id, praises.aid)).where(and(eq(praises.type, 'mvideo'), eq(shortVideos.uid, uid))).get()
  return {
    title: isMine ? '我的视频' : nickname,
    member: {
      uid,
      nickname,
      avatar,
      bio,
      merchId: 0,
      headImg: cover ? attachmentUrl(cover) : staticUrl('bg_album.jpg?v=1'),
      followed: member !== undefined && data.count(follows, { uid: member.uid, fuid: uid }) > 0,
      follows: data.count(follows, { uid }),
      fans: data.count(follows, { fuid: uid }),
      loves: loves?.count ?? 0,
    },
    tags: isMine ? tagsOf(call, uid) : [],
    playList: videosOf(call, author),
  }
}
