import { and, asc, eq, gt, notInArray, sql } from 'drizzle-orm'
import type { CuteNumberItem } from '../../src/page-member/cutenumber/cutenumber.dto'
import type { Data } from '../base/database'
import { now } from '../base/dates'
import { cuteNumbers } from '../data/cuteNumbers'
import { orders, orderStates } from '../data/orders'
import { paged } from '../paging'
import type { Call } from '../routing'
import { Refusal } from '../routing'
import { createOrder } from './orders'

const PAGE_SIZE = 10
const SECONDS_TO_PAY = 600

/** A condition for orders that reserve a number, because they can still be paid. */
const isReserved = () => and(eq(orders.kind, 'cutenumber'), eq(orders.status, orderStates.unpaid), gt(orders.expires, now()))

const numberId = sql<number>`json_extract(${orders.goods}, '$.id')`

/** The numbers that are neither sold nor reserved. */
export function offeredNumbers(call: Call): CuteNumberItem[] {
  const { db } = call.data
  const reserved = db.select({ id: numberId }).from(orders).where(isReserved())
  const free = db.select().from(cuteNumbers).where(and(eq(cuteNumbers.uid, 0), notInArray(cuteNumbers.id, reserved))).orderBy(asc(cuteNumbers.id))
  return paged(call, free, PAGE_SIZE).list.map(({ id, numbers, cents }) => ({ id, numbers, price: cents / 100 }))
}

/** The order number of the member's unpaid order. */
export const unpaidOrder = ({ db }: Data, uid: number): string | undefined =>
  db.select({ tid: orders.tid }).from(orders).where(and(isReserved(), eq(orders.uid, uid))).get()?.tid

/** Reserves a number until the order is paid or expires. Returns the order number. */
export function orderNumber(data: Data, uid: number, nid: number): string {
  const number = data.find(cuteNumbers, { id: nid, uid: 0 })
  if (!number)
    throw new Refusal('该靓号已被抢购，请选择其他号码')
  const { id, numbers, cents } = number
  const reservations = data.db.select().from(orders).where(and(isReserved(), eq(numberId, id))).all()
  const own = reservations.find(order => order.uid === uid)
  if (own)
    return own.tid
  if (reservations.length)
    throw new Refusal('该靓号正在被其他用户购买，请稍后再试')
  return createOrder(data, { uid, kind: 'cutenumber', goods: { id }, title: `靓号 ${numbers}`, cents, expires: now() + SECONDS_TO_PAY }).tid
}
