/*
 * Limits how often a member may perform certain actions per day. Each use raises a counter kept
 * per member and day, so a new day starts at zero without a reset: no row is found for it.
 */
import { sql } from 'drizzle-orm'
import type { Data } from '../base/database'
import { dayText } from '../base/dates'
import { groupRefreshUsage, massMessageUsage } from '../data/allowances'
import type { Member } from '../data/members'
import { Refusal } from '../routing'
import { rightsOf } from './memberGroups'

/** Actions with a daily limit, and the field of the member group that holds the limit. */
const allowances = {
  groups: { table: groupRefreshUsage, right: 'dailyRefreshLimit' },
  massSending: { table: massMessageUsage, right: 'dailyMassSendingLimit' },
} as const

type Allowance = keyof typeof allowances

export function allowanceOf(data: Data, me: Member, name: Allowance) {
  const { table, right } = allowances[name]
  const max = rightsOf(me)[right]
  // Capped at the limit, so that a limit lowered during the day leaves 0: 5 uses with a limit of 3
  // give used 3, remaining 0. A negative remainder would count as true in spendAllowance and let
  // the action through.
  const used = Math.min(max, data.find(table, { uid: me.uid, day: dayText() })?.used ?? 0)
  return { max, used, remaining: max - used }
}

export function spendAllowance(data: Data, me: Member, name: Allowance) {
  if (!allowanceOf(data, me, name).remaining)
    throw new Refusal('今日次数已用尽，请明天再试')
  const { table } = allowances[name]
  data.db.insert(table).values({ uid: me.uid, day: dayText(), used: 1 })
    .onConflictDoUpdate({ target: [table.uid, table.day], set: { used: sql`${table.used} + 1` } }).run()
}
