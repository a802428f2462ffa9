/*
 * Returns a member's business card and counts the view.
 */
import { cardView, countView } from '../../discovery/cardView'
import { namedMember } from '../../members/profile'
import type { Routes } from '../../routing'
import { success } from '../../routing'

export const routes: Routes = {
  /** The business card. */
  'member/profile'(call) {
    const member = namedMember(call)
    // Members don't add to their own count. Visitors do, since their missing uid differs from the
    // card's.
    if (call.member?.uid !== member.uid)
      countView(call.data, member)
    return success('', { data: cardView(call.data, call.member, member) })
  },
}
