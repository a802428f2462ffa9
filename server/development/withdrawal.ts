/*
 * Decides on the withdrawal that the member requested last.
 */
import { latestWithdrawal } from '../data/withdrawals'
import { decideWithdrawal } from '../money/withdrawals'
import { decisionRoute } from './decisions'

/** Decides on the member's latest withdrawal. */
export const routes = decisionRoute((data, { uid, passed, note }) => {
  const request = latestWithdrawal(data, uid)
  if (request)
    decideWithdrawal(data, request, passed, note)
  // Read anew so that the answer reflects the decision.
  return latestWithdrawal(data, uid)
})
