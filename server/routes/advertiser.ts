import type { Routes } from '../routing'
import { findMember } from '../data/members'
import { signedIn, text, whole } from '../routing'

/** Sample members who make themselves known. */
const ADVERTISERS = [5, 6, 7]

export const routes: Routes = {
  /** The next card below a moment, none of those that were shown. */
  'advertiser/momentAdSlot'(call) {
    const { uid } = signedIn(call)
    const seen = [uid, whole(call.params.moment_uid), ...text(call.params.exclude).split(',').map(whole)]
    const next = ADVERTISERS.find(advertiser => !seen.includes(advertiser))
    const member = next && findMember(call.data, next)
    return { visible: true, card: member ? { uid: member.uid, avatar: member.avatar, nickname: member.nickname, introduction: member.bio } : null }
  },
}
