/*
 * Answers the invitation statistics in an envelope where code 0 carries the data and code 1
 * carries the text of a refusal.
 */
import type { GroupInviteReply } from '../../../src/page-group/invite/groupInvite.dto'
import { inviteStatistics } from '../../groups/joining/inviteStatistics'
import type { Routes } from '../../routing'
import { Refusal } from '../../routing'

export const routes: Routes = {
  /** This route reports a refusal with `code`, unlike all others. */
  'group/invite'(call): GroupInviteReply {
    try {
      return { code: 0, msg: '', data: inviteStatistics(call) }
    }
    catch (error) {
      // Errors other than a Refusal are rethrown, so a programming error does not look like a
      // normal refusal.
      if (error instanceof Refusal)
        return { code: 1, msg: error.message }
      throw error
    }
  },
}
