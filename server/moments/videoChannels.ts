/*
 * Serves the video channels in two ways: as batches of videos that are new to the member, and as a
 * ranking by views. Both take the published videos and narrow them to the authors of the requested
 * channel. The first also writes a `seen` mark for each video it returns, and the next call relies
 * on these marks to move on.
 */
import type { SQL } from 'drizzle-orm'
import { and, desc, eq, inArray, notInArray } from 'drizzle-orm'
import type { ShortVideo } from '../../src/page-player/player.dto'
import { follows, friendships } from '../data/relations'
import type { VideoMark } from '../data/shortVideos'
import { shortVideos, videoMarks } from '../data/shortVideos'
import { paged } from '../paging'
import type { Call } from '../routing'
import { signedIn } from '../routing'
import { published, videoRecord } from './shortVideos'

const BATCH_SIZE = 5

/** The authors of a channel; undefined for all members. */
function authorsOf({ data: { db }, member, params }: Call): SQL | undefined {
  // Visitors are looked up as uid 0. A channel other than the two below returns undefined, which
  // `and` ignores, so it covers all authors.
  const uid = member?.uid ?? 0
  if (params.channel === 'mvideo:follows')
    return inArray(shortVideos.uid, db.select({ uid: follows.fuid }).from(follows).where(eq(follows.uid, uid)))
  if (params.channel === 'mvideo:friends')
    return inArray(shortVideos.uid, db.select({ uid: friendships.fuid }).from(friendships).where(eq(friendships.uid, uid)))
}

/** The newest videos that the member hasn't received yet. Visitors get none, since the server doesn't know what they have seen. */
export function unseenVideos(call: Call): ShortVideo[] {
  const { data, member } = call
  if (!member)
    return []
  const seen = data.db.select({ vid: videoMarks.vid }).from(videoMarks).where(and(eq(videoMarks.uid, member.uid), eq(videoMarks.kind, 'seen')))
  const rows = data.db.select().from(shortVideos)
    .where(and(published(data, member), authorsOf(call), notInArray(shortVideos.id, seen)))
    .orderBy(desc(shortVideos.addtime), desc(shortVideos.id)).limit(BATCH_SIZE).all()
  // Videos count as seen once they are handed out, whether or not they are played. With 12 unseen
  // videos, three calls return 5, 5 and 2. The rows have been read already, so the new marks don't
  // affect this reply.
  rows.forEach(({ id }) => markVideo(call, id, 'seen'))
  return rows.map(row => videoRecord(call, row))
}

/** The most viewed videos first. */
export function rankedVideos(call: Call): ShortVideo[] {
  // The ranking ignores `seen` marks and leaves none. The id settles the order of videos with
  // equal views.
  const query = call.data.db.select().from(shortVideos).where(and(published(call.data, call.member), authorsOf(call))).orderBy(desc(shortVideos.views), desc(shortVideos.id))
  return paged(call, query.$dynamic(), BATCH_SIZE).list.map(row => videoRecord(call, row))
}

/**
 * A mark that conflicts with a stored one is skipped without an error, and the stored row keeps
 * its tag.
 */
export function markVideo(call: Call, vid: number, kind: VideoMark, tag = '') {
  call.data.db.insert(videoMarks).values({ vid, uid: signedIn(call).uid, kind, tag }).onConflictDoNothing().run()
}
