import type { AdvertiserCard } from '../../src/page-commission/crowd/record'
import type { Member } from '../data/members'
import type { Routes } from '../routing'
import { findMember } from '../data/members'
import { areApart, follows } from '../data/relations'
import { follow } from '../members/relations'
import { idsIn, signedIn, success, text, whole } from '../routing'

/** Sample members who make themselves known. */
const ADVERTISERS = [5, 6, 7]

const cardOf = ({ uid, avatar, nickname, bio }: Member): AdvertiserCard => ({ uid, avatar, nickname, introduction: bio })

export const routes: Routes = {
  /** Those whom the visitor of the premium network could follow next. */
  'advertiser/crowdAdPopup'(call) {
    const { uid } = signedIn(call)
    const cards = ADVERTISERS
      .filter(advertiser => advertiser !== uid && !areApart(call.data, uid, advertiser) && !call.data.find(follows, { uid, fuid: advertiser }))
      .flatMap(advertiser => findMember(call.data, advertiser) ?? [])
      .map(cardOf)
    return { visible: cards.length > 0, title: '精选人脉推荐', cards }
  },

  'advertiser/crowdAdPopupFollow'(call) {
    const member = signedIn(call)
    const results = idsIn(call.params.uids).filter(uid => ADVERTISERS.includes(uid) && uid !== member.uid).map((uid) => {
      const advertiser = findMember(call.data, uid)
      const ok = advertiser !== undefined && !areApart(call.data, member.uid, uid)
      return { uid, ok, follow_status: ok ? follow(call.data, member, advertiser, true) : 0 }
    })
    return success('关注成功', { followed: results.filter(({ ok }) => ok).length, results })
  },

  /** The next card below a moment, none of those that were shown. */
  'advertiser/momentAdSlot'(call) {
    const { uid } = signedIn(call)
    const seen = [uid, whole(call.params.moment_uid), ...text(call.params.exclude).split(',').map(whole)]
    const next = ADVERTISERS.find(advertiser => !seen.includes(advertiser))
    const member = next && findMember(call.data, next)
    return { visible: true, card: member ? cardOf(member) : null }
  },
}
