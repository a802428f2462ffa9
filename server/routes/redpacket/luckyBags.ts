import type { FudaiInfo, FudaiPrize } from '../../../src/pages/index/index/popups/luckyBag/luckyBag.dto'
import type { Routes } from '../../routing'
import { randomInt } from 'node:crypto'
import { centsText } from '../../../src/shared/money'
import { accountNames } from '../../data/accounts'
import { move } from '../../money/ledger'
import { drawChances } from '../../data/redpackets'
import { isTeenager } from '../../members/teenagerMode'
import { Refusal, signedIn, success } from '../../routing'

const MOST_CENTS = 200

/** Lucky bags of the site. The first red packets that a member sends in a day earn one each. */
export const routes: Routes = {
  'redpacket/fudaiInfo'(call): FudaiInfo {
    const { uid } = signedIn(call)
    const known = isTeenager(call.data, uid) ? undefined : call.data.find(drawChances, { uid })
    return { type: 'success', enabled: Boolean(known), available_chances: known?.chances ?? 0, popup_daily_limit: 1, background: '', name: accountNames.network_points }
  },

  'redpacket/fudaiDraw'(call) {
    const { uid } = signedIn(call)
    const chances = (call.data.find(drawChances, { uid })?.chances ?? 0) - 1
    if (chances < 0)
      throw new Refusal('福袋已全部拆完')
    const cents = randomInt(1, MOST_CENTS + 1)
    call.data.change(drawChances, { uid }, { chances })
    move(call.data, { account: 'network_points', to: uid, cents, remark: '拆福袋' })
    return success({ amount: centsText(cents), asset_name: accountNames.network_points, remaining_chances: chances } satisfies FudaiPrize)
  },
}
