/*
 * Shows the exposure page and carries out a purchase for one of the member's nodes, optionally
 * labelling the members who were followed through it.
 */
import { buyExposure, exposurePage } from '../../advertising/exposure'
import { labelFollowees } from '../../members/followLabels'
import type { Routes } from '../../routing'
import { signedIn, success, whole } from '../../routing'

export const routes: Routes = {
  'rewardad/exposurePage': call => success('', { redirect: exposurePage(call.data, signedIn(call)) }),

  'rewardad/exposurePay'(call) {
    const me = signedIn(call)
    const label = whole(call.params.follow_label_id)
    const { followed, isUnfrozen } = buyExposure(call.data, me, whole(call.params.package_id), whole(call.params.pool_member_id))
    // Needs `followed`, so it comes after the purchase. Both share the handler's transaction: an
    // error thrown while labelling also undoes the purchase. Label 0 means no label.
    if (label)
      labelFollowees(call.data, me, label, followed)
    return success('支付成功', { redirect: { upgrade_thaw_hint: isUnfrozen ? '节点已升级并解冻，可以继续使用' : '' } })
  },
}
