import { and, eq, or, type SQL, sql } from 'drizzle-orm'
import type { Data } from '../base/database'
import type { Member } from '../data/members'
import { findMember, members, whereActive } from '../data/members'
import { isProvider } from '../data/providers'
import { Refusal } from '../routing'
import { move } from './ledger'

/** credits that a provider can transfer to another one at once */
export const MAX_AT_ONCE = 10_000

function recipient(data: Data, sender: number, condition: SQL | undefined): Member {
  const member = data.db.select().from(members).where(and(condition, whereActive)).get()
  if (!member || !isProvider(data, member.uid))
    throw new Refusal('未找到该服务商')
  if (member.uid === sender)
    throw new Refusal('不能调拨给自己')
  return member
}

/** Finds another provider by mobile or account number. */
export const findRecipient = (data: Data, sender: number, target: string) =>
  recipient(data, sender, or(eq(members.mobile, target), sql`lower(${members.userid}) = ${target.toLowerCase()}`))

/** Transfers credit to another provider without a payment. */
export function allocateCredit(data: Data, sender: number, target: number, amount: number) {
  if (!amount)
    throw new Refusal('请输入有效的调拨数量')
  const { uid, nickname } = recipient(data, sender, eq(members.uid, target))
  move(data, { account: 'credit1', from: sender, to: uid, cents: amount * 100, remark: `调拨给${nickname}`, received: `${findMember(data, sender)?.nickname}调拨` })
}
