import type { Routes } from '../routing'
import { signedIn, success } from '../routing'

export const operatorRoutes: Routes = {
  /** No operator works at this site. */
  'operator/mineState'(call) {
    signedIn(call)
    return success({ data: { has_active_binding: 0, apply_status: 0, show_mine_quick_icons: 1, show_mine_operator_entry: 1, intake_paused: 0 } })
  },
}
