/*
 * Offers special account numbers for sale and creates the order for a chosen one, which is then
 * paid by its tid.
 */
import type { CuteNumbers } from '../../src/page-member/cutenumber/cutenumber.dto'
import { offeredNumbers, orderNumber, unpaidOrder } from '../money/cuteNumbers'
import type { Routes } from '../routing'
import { signedIn, success, whole } from '../routing'

export const routes: Routes = {
  cutenumber(call): CuteNumbers {
    const { uid, nickname, avatar, userid } = signedIn(call)
    const tid = unpaidOrder(call.data, uid)
    // The id is only a flag: 1 if the member still has an unpaid order for a number, 0 if
    // unpaidOrder returned undefined.
    return {
      title: '购买靓号',
      userinfo: { uid, nickname, avatar, userid },
      account: 'Orvane号',
      numbers: offeredNumbers(call),
      paylog: { id: Number(tid !== undefined), tid: tid ?? '' },
    }
  },

  'cutenumber/fetch'(call) {
    signedIn(call)
    return success('', { numbers: offeredNumbers(call) })
  },

  'cutenumber/create': call => success({ tid: orderNumber(call.data, signedIn(call).uid, whole(call.params.nid)) }),
}
