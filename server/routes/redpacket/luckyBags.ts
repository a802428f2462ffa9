import type { FudaiInfo, FudaiPrize } from '../../../src/pages/index/index/popups/luckyBag/luckyBag.dto'
import { centsText } from '../../../src/shared/money'
import { accountNames } from '../../data/accounts'
import { chancesOf, drawLuckyBag } from '../../money/luckyBags'
import type { Routes } from '../../routing'
import { signedIn, success } from '../../routing'

/** Lucky bags that the site gives away. Members earn a chance with each of the first red packets that they send in a day. */
export const routes: Routes = {
  'redpacket/fudaiInfo'(call): FudaiInfo {
    const chances = chancesOf(call.data, signedIn(call).uid)
    return { type: 'success', enabled: chances !== undefined, available_chances: chances ?? 0, popup_daily_limit: 1, background: '', name: accountNames.network_points }
  },

  'redpacket/fudaiDraw'(call) {
    const { cents, chances } = drawLuckyBag(call.data, signedIn(call).uid)
    return success({ amount: centsText(cents), asset_name: accountNames.network_points, remaining_chances: chances } satisfies FudaiPrize)
  },
}
