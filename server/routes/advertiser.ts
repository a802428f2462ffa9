/*
 * Suggests members to follow and hands the daily commission and dividend requests to the earnings
 * functions. The popup and its follow action draw on the ADVERTISERS list alone, while the two
 * slots share adSlot, which puts placed members after that list. Candidates are tested with
 * areApart against the signed-in member before a card is shown or a follow is made.
 */
import type { AdvertiserCard, AdvertiserSlot } from '../../src/components/AdvertiserRow/record'
import type { Member } from '../data/members'
import type { Call, Routes } from '../routing'
import { findMember } from '../data/members'
import { areApart, follows } from '../data/relations'
import { siteOf } from '../data/site'
import { follow } from '../members/relations'
import { claimEarnings, waitingEarnings } from '../rewards/earnings'
import { placedMembers } from '../rewards/placements'
import { idsIn, signedIn, success, whole } from '../routing'

/** Sample members who make themselves known. */
const ADVERTISERS = [5, 6, 7]

const cardOf = ({ uid, avatar, nickname, bio }: Member): AdvertiserCard => ({ uid, avatar, nickname, introduction: bio })

/** The next card that the viewer may see, none of those that were shown. */
function adSlot({ data, member, params }: Call, hidden = 0): AdvertiserSlot {
  const { uid } = signedIn({ member })
  // Starts with the viewer, who must not be offered their own card; hidden stays 0 when the slot
  // has nobody else to leave out.
  const seen = new Set([uid, hidden, ...idsIn(params.exclude)])
  // The first match wins: with 5 and 6 excluded, a viewer with uid 9 gets 7, or the first suitable
  // placed member if 9 and 7 are apart.
  const next = [...ADVERTISERS, ...placedMembers(data)].find(advertiser => !seen.has(advertiser) && !areApart(data, uid, advertiser))
  const found = next && findMember(data, next)
  // Visibility follows the site setting alone, so a visible slot can still carry a null card.
  return { visible: siteOf(data).adverts, card: found ? cardOf(found) : null }
}

export const routes: Routes = {
  /** Those whom the visitor of the premium network could follow next. */
  'advertiser/crowdAdPopup'(call) {
    const { uid } = signedIn(call)
    // A uid without a member disappears in flatMap, since the empty array adds nothing.
    const cards = ADVERTISERS
      .filter(advertiser => advertiser !== uid && !areApart(call.data, uid, advertiser) && !call.data.find(follows, { uid, fuid: advertiser }))
      .flatMap(advertiser => findMember(call.data, advertiser) ?? [])
      .map(cardOf)
    return { visible: cards.length > 0, title: '精选人脉推荐', cards }
  },

  'advertiser/crowdAdPopupFollow'(call) {
    const member = signedIn(call)
    // Uids outside the list and the member's own are dropped without a result. The others get one
    // each, with ok false and follow_status 0 if the advertiser is missing or apart from the
    // member.
    const results = idsIn(call.params.uids).filter(uid => ADVERTISERS.includes(uid) && uid !== member.uid).map((uid) => {
      const advertiser = findMember(call.data, uid)
      const ok = advertiser !== undefined && !areApart(call.data, member.uid, uid)
      return { uid, ok, follow_status: ok ? follow(call.data, member, advertiser, true) : 0 }
    })
    return success('关注成功', { followed: results.filter(({ ok }) => ok).length, results })
  },

  'advertiser/momentAdSlot': call => adSlot(call, whole(call.params.moment_uid)),
  'advertiser/signinAdSlot': call => adSlot(call),

  'advertiser/checkCommissionDaily': call => waitingEarnings(call, 'commission'),
  'advertiser/claimCommissionDaily': call => claimEarnings(call, 'commission'),
  'advertiser/checkDividend': call => waitingEarnings(call, 'dividend'),
  'advertiser/claimDividend': call => claimEarnings(call, 'dividend'),
}
