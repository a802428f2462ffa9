import { latestWithdrawal } from '../data/withdrawals'
import { decideWithdrawal } from '../money/withdrawals'
import { decisions } from './decisions'

/** Of the member's latest request. */
export const routes = decisions((data, { uid, passed, note }) => {
  const request = latestWithdrawal(data, uid)
  if (request)
    decideWithdrawal(data, request, passed, note)
  return latestWithdrawal(data, uid)
})
