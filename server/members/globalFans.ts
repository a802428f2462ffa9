/*
 * Sends a member's top fans to the phone, either whole or as changes. Each row gets a hash of its
 * content, and the uids and hashes together form the token that the phone returns with its next
 * request. Comparing that token with the fresh list yields the changed and the removed rows.
 */
import { createHash } from 'node:crypto'
import { desc, eq, sql } from 'drizzle-orm'
import type { GlobalFansDelta, GlobalFansMode, GlobalFansRow, GlobalFansSnapshot } from '../../src/page-member/follow/globalFans/globalFans.dto'
import type { Data } from '../base/database'
import type { Member } from '../data/members'
import { follows } from '../data/relations'
import { whole } from '../routing'
import { followRows } from './follows'

const MAX_ROWS = 50

/**
 * The base64url alphabet has neither "." nor ",", so a tag can't break the token's separators.
 */
const tagOf = (value: unknown) => createHash('sha256').update(JSON.stringify(value)).digest('base64url').slice(0, 12)

/** The member's fans, those with the most followers first. */
function rankedFans(data: Data, me: Member): GlobalFansRow[] {
  // Counts the followers of the fan, not of the member; the alias separates this from the outer
  // query on the same table.
  const reach = sql`(SELECT count(*) FROM follows others WHERE others.fuid = ${follows.uid})`
  const ranked = data.db.select({ uid: follows.uid }).from(follows).where(eq(follows.fuid, me.uid))
    .orderBy(desc(reach), desc(follows.id)).limit(MAX_ROWS).all()
  return followRows(data, me, ranked.map(({ uid }) => uid)).map((row) => {
    // Blanked before hashing, so the tag matches the row exactly as it is sent.
    const shown = { ...row, regtime: '' }
    return { ...shown, row_etag: tagOf(shown) }
  })
}

/** The token lists the rows that the phone has cached, so the server keeps no state about it. */
const tokenOf = (rows: GlobalFansRow[]) => rows.map(({ uid, row_etag }) => `${uid}.${row_etag}`).join()

function rowsInToken(token: string): Map<number, string> | undefined {
  const rows = token.split(',').map(row => row.split('.'))
  const known = new Map(rows.map(([uid, tag = '']) => [whole(uid), tag]))
  // The map merges repeated uids, so a smaller size reveals duplicates.
  return known.size === rows.length && known.size <= MAX_ROWS && [...known.keys()].every(uid => uid > 0) ? known : undefined
}

/** The whole list, or only the changes since the phone got `token`. */
export function globalFans(data: Data, me: Member, mode: GlobalFansMode, token: string): GlobalFansSnapshot | GlobalFansDelta {
  const list = rankedFans(data, me)
  const known = mode === 'delta' ? rowsInToken(token) : undefined
  // Counts all fans, so it can exceed the length of the list.
  const count = data.count(follows, { fuid: me.uid })
  const nextToken = tokenOf(list)
  const sync = {
    mode,
    protocol_version: 1,
    reset_required: mode === 'delta' && !known,
    token: nextToken,
    revision: tagOf(nextToken),
    rank_uids: list.map(({ uid }) => uid),
    row_etags: Object.fromEntries(list.map(({ uid, row_etag }) => [uid, row_etag])),
    member_cursor: { createtime: 0, uid: 0 },
    login_cursor_id: 0,
  } as const
  if (mode === 'snapshot')
    return { list, count, sync }
  const listed = new Set(sync.rank_uids)
  // Known 7.a, 9.b against current 7.a, 4.c gives upsert 4 and removal 9, even if 9 merely dropped
  // out of the top rows. With an unusable token, all rows are upserts.
  return {
    upserts: list.filter(({ uid, row_etag }) => known?.get(uid) !== row_etag),
    removed_uids: [...known?.keys() ?? []].filter(uid => !listed.has(uid)),
    count,
    sync,
  }
}
