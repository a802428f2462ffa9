/*
 * Counts a member's uses per day against a limit that depends on VIP status; a new day simply
 * starts a new row.
 */
import type { Member } from './data/members'
import type { Data } from './database'
import { sql } from 'drizzle-orm'
import { groupAllowances } from './data/groups'
import { isVip } from './memberGroups'
import { Refusal } from './routing'

/**
 * The Swedish format gives YYYY-MM-DD in the server's time zone.
 */
const today = () => new Date().toLocaleDateString('sv')

export function allowanceOf(data: Data, me: Member) {
  const max = isVip(me) ? 10 : 3
  // Capped, so that 8 uses against a limit of 3 leave 0 and not -5.
  const used = Math.min(max, data.find(groupAllowances, { uid: me.uid, day: today() })?.used ?? 0)
  return { max, used, remaining: max - used }
}

export function spendAllowance(data: Data, me: Member) {
  if (!allowanceOf(data, me).remaining)
    throw new Refusal('今日次数已用尽，请明天再试')
  data.db.insert(groupAllowances).values({ uid: me.uid, day: today(), used: 1 })
    .onConflictDoUpdate({ target: [groupAllowances.uid, groupAllowances.day], set: { used: sql`${groupAllowances.used} + 1` } }).run()
}
