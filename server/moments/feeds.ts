/*
 * Builds the pages of moments for the square and for a member's circle. Both call `momentPage`,
 * which joins visibility, the request's filters and the page's own condition with AND, so a filter
 * can narrow a page but never reveal a hidden moment.
 */
import type { SQL } from 'drizzle-orm'
import { and, desc, eq, inArray, or, sql } from 'drizzle-orm'
import type { Member } from '../data/members'
import { members } from '../data/members'
import { moments } from '../data/moments'
import { paged } from '../paging'
import type { Call } from '../routing'
import { text, whole } from '../routing'
import { friendsWithOpenAlbum, visibleTo } from './moments'

/** The app takes a shorter page for the last one. */
const PAGE_SIZE = 15

/**
 * Unused filters stay undefined, which `and` leaves out. Tags are wrapped in "|" to match whole
 * ones: "|旅行|" is found in "|风景|旅行|", but "|旅|" is not.
 */
function filters({ params }: Call): (SQL | undefined)[] {
  const tag = text(params.tag)
  const city = text(params.city)
  const cid = whole(params.cid)
  return [
    tag ? sql`instr('|' || ${moments.tags} || '|', ${`|${tag}|`}) > 0` : undefined,
    city ? or(sql`instr(${moments.position}, ${city}) > 0`, sql`${moments.uid} in (select ${members.uid} from ${members} where ${members.residecity} = ${city})`) : undefined,
    cid ? eq(moments.cid, cid) : undefined,
  ]
}

/**
 * The sort keys in `first` go before the id, which breaks their ties.
 */
export function momentPage(call: Call, condition?: SQL, ...first: SQL[]) {
  const where = and(visibleTo(call.data, call.member), ...filters(call), condition)
  return paged(call, call.data.db.select().from(moments).where(where).orderBy(...first, desc(moments.id)).$dynamic(), PAGE_SIZE)
}

/** Puts the moments first that a reviewer has pinned, in the square or among friends. */
const pinned = (insquare: boolean) => desc(sql`${moments.status} = 2 AND ${moments.insquare} = ${Number(insquare)}`)

export const squarePage = (call: Call) => momentPage(call, eq(moments.insquare, true), pinned(true))

/** Moments of the member and of friends. */
export const circlePage = (call: Call, { uid }: Member) => momentPage(call, or(eq(moments.uid, uid), inArray(moments.uid, friendsWithOpenAlbum(call.data, uid))), pinned(false))
