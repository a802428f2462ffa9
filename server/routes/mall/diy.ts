/*
 * Serves the configurable mall pages, the goods shown on them and the member block with balances
 * and order counters. Pages and goods come from sample data, while the balances and the verified
 * name are read from the database. Visitors get an answer of the same shape with empty values
 * instead of a refusal.
 */
import type { DiyCounters, DiyGoodsPage, DiyPage, DiyUserReply } from '../../../src/components/mall/qam-diy/qamDiy.dto'
import { seededRandom } from '../../base/seededRandom'
import { amountText, balanceOf } from '../../data/accounts'
import { identities } from '../../data/identities'
import { goodsSelections } from '../../data/samples/mallGoods'
import { mallPages } from '../../data/samples/mallPages'
import type { Routes } from '../../routing'
import { text, whole } from '../../routing'

/**
 * Returned for an unknown id, so the client renders an empty page.
 */
const noPage: DiyPage = { title: '', configs: {}, pagediy: { id: 0, items: [] } }

const PAGE_SIZE = 10

/** The last sample member with orders in the mall. New members have none. */
const LAST_CUSTOMER = 9

/** Sample counts, since the orders are in the external web mall. A member always gets the same ones. */
function countersOf(uid: number): DiyCounters {
  // The seed depends on nothing but the uid, which keeps the counters equal between requests. The
  // total order adds the four counters 0 to 5, and order_8 is left out of it.
  const pick = seededRandom(uid * 7919)
  const [order_0, order_1_2_3, order_4, order_5, order_8] = [3, 4, 6, 2, 2].map(pick) as [number, number, number, number, number]
  const order = order_0 + order_1_2_3 + order_4 + order_5
  return { coupon: pick(5), goodsBrowse: pick(30), goodsLike: pick(9), marketLike: 0, goods: 26, order, order_0, order_1_2_3, order_4, order_5, order_8 }
}

/** Open to visitors as well. */
export const routes: Routes = {
  'mall/diy'({ params }): DiyPage {
    const id = whole(params.id)
    // Without an id the first page is the home page; an id that matches no page gives noPage, not
    // the first one.
    return (id ? mallPages.find(({ pagediy }) => pagediy.id === id) : mallPages[0]) ?? noPage
  },

  'mall/diy.goods'({ params }): DiyGoodsPage {
    // An unknown selection counts as empty: total and lastPage are 0 while page is still 1.
    const chosen = goodsSelections.get(text(params.goodsId)) ?? []
    // Pages start at 1, and lower numbers are raised to it. With 23 goods, lastPage is 3 and page
    // 3 slices from 20 to 30, which gives the last 3.
    const page = Math.max(1, whole(params.page))
    return {
      total: chosen.length,
      page,
      lastPage: Math.ceil(chosen.length / PAGE_SIZE),
      list: chosen.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE),
    }
  },

  'mall/diy.user'({ data, member }): DiyUserReply {
    const pagediy = { id: 1 }
    if (!member)
      return { pagediy, member: { uid: 0, avatar_http: '', nickname: '', realname: '', mobile: '', credit1: '0', credit2: '0' }, total: {} }
    const { uid, avatar, nickname, mobile } = member
    // Balances go out as formatted text, which is why the visitor's reply above uses '0' and not
    // the number.
    const amount = (account: 'credit1' | 'credit2') => amountText(account, balanceOf(data, uid, account))
    return {
      pagediy,
      member: {
        uid,
        avatar_http: avatar,
        nickname,
        realname: data.find(identities, { uid, status: 1 })?.name ?? '',
        mobile,
        credit1: amount('credit1'),
        credit2: amount('credit2'),
      },
      total: uid > LAST_CUSTOMER ? {} : countersOf(uid),
    }
  },
}
