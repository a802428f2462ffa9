import type { CuteNumberItem, CuteNumbers } from '../../src/page-member/cutenumber/cutenumber.dto'
import type { Call, Routes } from '../routing'
import { and, asc, eq, gt, notInArray, sql } from 'drizzle-orm'
import { now } from '../base/dates'
import { orders, orderStates } from '../data/orders'
import { cuteNumbers } from '../data/cuteNumbers'
import { createOrder } from '../money/orders'
import { paged } from '../paging'
import { Refusal, signedIn, success, whole } from '../routing'

const PAGE_SIZE = 10
const SECONDS_TO_PAY = 600

const waiting = () => and(eq(orders.kind, 'cutenumber'), eq(orders.status, orderStates.unpaid), gt(orders.expires, now()))

const numberId = sql<number>`json_extract(${orders.goods}, '$.id')`

/** What nobody has bought or is about to pay. */
function offers(call: Call): CuteNumberItem[] {
  const { db } = call.data
  const held = db.select({ id: numberId }).from(orders).where(waiting())
  const free = db.select().from(cuteNumbers).where(and(eq(cuteNumbers.uid, 0), notInArray(cuteNumbers.id, held))).orderBy(asc(cuteNumbers.id))
  return paged(call, free, PAGE_SIZE).list.map(({ id, numbers, cents }) => ({ id, numbers, price: cents / 100 }))
}

export const routes: Routes = {
  cutenumber(call): CuteNumbers {
    const { uid, nickname, avatar, userid } = signedIn(call)
    const unpaid = call.data.db.select({ tid: orders.tid }).from(orders).where(and(waiting(), eq(orders.uid, uid))).get()
    return {
      title: '购买靓号',
      userinfo: { uid, nickname, avatar, userid },
      account: 'Orvane号',
      numbers: offers(call),
      paylog: { id: Number(unpaid !== undefined), tid: unpaid?.tid ?? '' },
    }
  },

  'cutenumber/fetch'(call) {
    signedIn(call)
    return success('', { numbers: offers(call) })
  },

  'cutenumber/create'(call) {
    const { data, params } = call
    const { uid } = signedIn(call)
    const number = data.find(cuteNumbers, { id: whole(params.nid), uid: 0 })
    if (!number)
      throw new Refusal('该靓号已被抢购，请选择其他号码')
    const { id, numbers, cents } = number
    const holders = data.db.select().from(orders).where(and(waiting(), eq(numberId, id))).all()
    const own = holders.find(order => order.uid === uid)
    if (own)
      return success({ tid: own.tid })
    if (holders.length)
      throw new Refusal('该靓号正在被其他用户购买，请稍后再试')
    const { tid } = createOrder(data, {
      uid,
      kind: 'cutenumber',
      goods: { id },
      title: `靓号 ${numbers}`,
      cents,
      expires: now() + SECONDS_TO_PAY,
    })
    return success({ tid })
  },
}
