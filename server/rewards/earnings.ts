/*
 * Shows and pays out the earnings of one kind that wait for the signed-in member.
 * `waitingEarnings` only reads, while `claimEarnings` removes the row and moves its cents to the
 * account given in `paidTo`. A second claim therefore finds nothing and is refused.
 */
import type { IncentiveCheckResult } from '../../src/pages/index/index/popups/earnings/earnings.dto'
import { now } from '../base/dates'
import type { Account } from '../data/accounts'
import { dividends } from '../data/advertising'
import { earnings } from '../data/rewards'
import { isTeenager } from '../members/teenagerMode'
import { move } from '../money/ledger'
import type { Call } from '../routing'
import { Refusal, signedIn, success } from '../routing'

type Kind = typeof earnings.$inferSelect['kind']

/**
 * The `Record` type makes the compiler demand an entry for every kind of the table.
 */
const paidTo: Record<Kind, { account: Account, remark: string }> = {
  commission: { account: 'credit3', remark: '流量主广告激励' },
  allowance: { account: 'network_points', remark: '运营师服务津贴' },
  dividend: { account: 'network_points', remark: '平台广告主流量津贴' },
}

export function waitingEarnings(call: Call, kind: Kind): IncentiveCheckResult {
  const { uid } = signedIn(call)
  // For members in teenager mode, nothing is shown as pending even if a row exists.
  const waiting = isTeenager(call.data, uid) ? undefined : call.data.find(earnings, { uid, kind })
  return {
    has_pending: waiting !== undefined,
    total_amount: (waiting?.cents ?? 0) / 100,
    limit_reached: waiting?.limit === 'group',
    package_limit_reached: waiting?.limit === 'package',
  }
}

export function claimEarnings(call: Call, kind: Kind) {
  const { uid } = signedIn(call)
  const waiting = call.data.find(earnings, { uid, kind })
  if (!waiting)
    throw new Refusal('没有可领取的奖励')
  // The refusal comes before the removal, so blocked earnings are kept.
  if (waiting.limit)
    throw new Refusal(waiting.limit === 'group' ? '当前会员收益已上限，请升级' : '请升级广告主')
  call.data.remove(earnings, { uid, kind })
  // A dividend is also recorded in its own table, where `claimed` is 0 until it holds the time of
  // the payout.
  if (kind === 'dividend')
    call.data.change(dividends, { uid, claimed: 0 }, { claimed: now() })
  move(call.data, { ...paidTo[kind], to: uid, cents: waiting.cents })
  return success('领取成功')
}
