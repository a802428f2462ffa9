import { allowanceOf, spendAllowance } from '../../members/allowances'
import type { Routes } from '../../routing'
import { signedIn, success } from '../../routing'

/** Members can send a limited number of mass messages a day. */
export const routes: Routes = {
  'dialog/checkDailyMassSendingLimit': call => allowanceOf(call.data, signedIn(call), 'massSending').remaining,

  'dialog/useDailyMassSendingLimit'(call) {
    spendAllowance(call.data, signedIn(call), 'massSending')
    return success('已使用')
  },
}
