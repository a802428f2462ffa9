import { now } from '../base/dates'
import { providerApplications, providers } from '../data/providers'
import { refund } from '../money/ledger'
import { decisionRoute } from './decisions'

/** Decides on an application to trade the site's credit. A refusal refunds the frozen credit. */
export const routes = decisionRoute((data, { uid, passed, note }) => {
  const waiting = data.find(providerApplications, { uid, status: 'pending' })
  if (!waiting)
    return
  if (passed)
    data.add(providers, { uid, approved: now() })
  else
    refund(data, { account: 'credit1', to: uid, cents: waiting.frozen, remark: '服务商申请解冻' })
  data.change(providerApplications, { uid }, passed ? { status: 'approved' } : { status: 'rejected', reason: note, frozen: 0 })
  return data.find(providerApplications, { uid })
})
