/*
 * Presents the advertisers found by advertisersFor and nextAdvertiserCard as cards, and passes
 * earnings requests on. The popup and its follow action start from the same list for the signed-in
 * member, so a follow is made just for somebody on it. The four slots share adSlot and differ only
 * in whether they hide a further member.
 */
import { advertiserCardOf, advertisersFor, nextAdvertiserCard } from '../../advertising/advertiserCards'
import { findMember } from '../../data/members'
import { follows } from '../../data/relations'
import { follow } from '../../members/relations'
import { claimEarnings, waitingEarnings } from '../../rewards/earnings'
import type { Call, Routes } from '../../routing'
import { idsIn, signedIn, success, whole } from '../../routing'

const adSlot = (call: Call, hidden = 0) => nextAdvertiserCard(call, [hidden, ...idsIn(call.params.exclude)])

export const routes: Routes = {
  /** Advertisers whom the member doesn't follow yet, for the popup of the premium network. */
  'advertiser/crowdAdPopup'(call) {
    const { uid } = signedIn(call)
    // Advertisers already followed are taken out here, not by advertisersFor; if nobody remains,
    // visible is false.
    const cards = advertisersFor(call.data, uid)
      .filter(advertiser => !call.data.find(follows, { uid, fuid: advertiser.uid }))
      .map(advertiser => advertiserCardOf(call.data, uid, advertiser))
    return { visible: cards.length > 0, title: '精选人脉推荐', cards }
  },

  'advertiser/crowdAdPopupFollow'(call) {
    const member = signedIn(call)
    // Computed anew for this request, so a uid that has left the list since the popup is skipped
    // without a result. Those already followed are still in it.
    const offered = advertisersFor(call.data, member.uid).map(({ uid }) => uid)
    // The filter leaves offered uids alone, hence the constant ok; the assertion relies on each of
    // them having a member.
    const results = idsIn(call.params.uids).filter(uid => offered.includes(uid)).map(uid => (
      { uid, ok: true, follow_status: follow(call.data, member, findMember(call.data, uid)!, true) }))
    return success('关注成功', { followed: results.length, results })
  },

  'advertiser/momentAdSlot': call => adSlot(call, whole(call.params.moment_uid)),
  'advertiser/signinAdSlot': call => adSlot(call),
  'advertiser/advertiserAdSlot': call => adSlot(call),
  'advertiser/advDailyAdSlot': call => adSlot(call),

  'advertiser/checkCommissionDaily': call => waitingEarnings(call, 'commission'),
  'advertiser/claimCommissionDaily': call => claimEarnings(call, 'commission'),
  'advertiser/checkDividend': call => waitingEarnings(call, 'dividend'),
  'advertiser/claimDividend': call => claimEarnings(call, 'dividend'),
}
