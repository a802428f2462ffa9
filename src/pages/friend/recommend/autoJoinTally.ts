import type { JoiningResult, JoiningSummary } from './friendRecommend.dto'

/** The maximum number of friends who can be added in one job. */
export const maxAutoJoinSelection = 50

/** The result of adding friends automatically. */
interface AutoJoinTally {
  success: number
  paid: number
  free: number
  /** the next four weren't processed */
  inGroup: number
  blocked: number
  selfSkip: number
  duplicate: number
  /** failures: in general, without any cost, with the cost refunded */
  fail: number
  noCharge: number
  refunded: number
  /** flow tickets, like the next two fields */
  cost: number
  refundCost: number
  /** 0 if unknown */
  balanceAfter: number
  /** selected friends who exceed the limit of one job */
  remaining: number
  elapsedMs: number
  /** the reason why the job ended early or with an unknown result */
  stoppedReason: string
}

export const newTally = (): AutoJoinTally => ({
  success: 0,
  paid: 0,
  free: 0,
  inGroup: 0,
  blocked: 0,
  selfSkip: 0,
  duplicate: 0,
  fail: 0,
  noCharge: 0,
  refunded: 0,
  cost: 0,
  refundCost: 0,
  balanceAfter: 0,
  remaining: 0,
  elapsedMs: 0,
  stoppedReason: '',
})

/** Adds the summary of a background job, which the server abbreviates. */
export function readSummary(tally: AutoJoinTally, { s, fr, p, ig, bl, sf, du, fa, c, ms, b }: JoiningSummary): AutoJoinTally {
  return {
    ...tally,
    success: s,
    free: fr,
    paid: p,
    inGroup: ig,
    blocked: bl,
    selfSkip: sf,
    duplicate: du,
    fail: fa,
    cost: c,
    elapsedMs: ms,
    balanceAfter: Math.max(0, b) || tally.balanceAfter,
  }
}

/** Adds the result of a job that the server has finished at once. */
export function readResult(tally: AutoJoinTally, { skipped, ...result }: JoiningResult): AutoJoinTally {
  return {
    ...tally,
    success: result.success_uids.length,
    paid: result.paid_force_join_uids.length,
    free: result.free_auto_join_uids.length,
    duplicate: result.duplicate_uids.length,
    noCharge: result.failed_no_charge_uids.length,
    refunded: result.refunded_uids.length,
    inGroup: skipped.in_group.length,
    blocked: skipped.blocked.length,
    selfSkip: skipped.self.length,
    fail: skipped.fail.length,
    cost: result.cost_consumed,
    refundCost: result.cost_refunded,
    elapsedMs: result.elapsed_ms,
    balanceAfter: Math.max(0, result.balance_after),
  }
}

/** The message for a code of `blockers`. */
export function translateBlocker(code: string, context: { required?: number, balance?: number }, { cost, balance }: { cost: number, balance: number }): string {
  switch (code) {
    case 'subscription_inactive':
    case 'feature_disabled':
      return '当前自动进群暂不可用，请改用「邀请进群」'
    case 'balance_insufficient':
      return `流量券余额不足，本次需要 ${context.required || cost}，当前 ${context.balance ?? balance}`
    case 'group_paid_or_audited_blocked':
      return '该群为付费/审核群，不支持自动入群'
    case 'batch_too_large':
      return `自动进群单次最多 ${maxAutoJoinSelection} 位好友`
    case 'rate_limited':
      return '操作过于频繁，请稍后再试'
    case 'tenant_mismatch':
      return '会话已失效，请重新登录'
    case 'group_not_found':
      return '群聊不存在或已被解散'
    default:
      return `操作失败，请稍后重试${code && `（${code}）`}`
  }
}

const elapsedText = (ms: number) => ms < 1000 ? `${ms} 毫秒` : `${(ms / 1000).toFixed(1)} 秒`

/** The result as text for the member, line by line. */
export function tallyLines(tally: AutoJoinTally): string[] {
  const { success, free, paid, inGroup, blocked, selfSkip, duplicate, fail, noCharge, refunded, cost, balanceAfter, stoppedReason, remaining, elapsedMs } = tally
  const skips = ([['已在群', inGroup], ['对方设置限制', blocked], ['本人', selfSkip], ['重复提交', duplicate]] as const).filter(([, count]) => count > 0)
  const skipped = inGroup + blocked + selfSkip + duplicate
  const failed = fail + noCharge + refunded
  return [
    `成功进群 ${success} 位${free || paid ? `（免费 ${free} · 付费 ${paid}）` : ''}`,
    skipped && `已跳过 ${skipped} 位（${skips.map(([name, count]) => `${name} ${count}`).join(' · ')}）`,
    failed && `失败 ${failed} 位（已扣费的部分已自动退回）`,
    cost && `消耗流量券 ${cost}`,
    balanceAfter && `当前流量券余额 ${balanceAfter}`,
    stoppedReason,
    remaining && `还有 ${remaining} 位未处理，可再点一次「自动进群」`,
    elapsedMs && `本次服务端处理耗时 ${elapsedText(elapsedMs)}`,
  ].filter(line => typeof line === 'string' && line !== '') as string[]
}
