/*
 * Checks one kind of earnings, announces what is waiting and claims it. `check` asks the server,
 * waits until no overlay is open and then fills `offer` and shows the popup; `collect` claims that
 * offer and closes the popup on success. The offer and its id are set together and stay unchanged
 * while the popup is visible.
 */
import { ref, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { newId } from '@/platform/newId'
import { whenUncovered } from '@/platform/overlays'
import { usePage } from '@/platform/pages'
import { isRecord } from '@/shared/values'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import type { IncentiveCheckResult } from './earnings.dto'

/**
 * The claim sends no data, so its route alone decides what is collected. The keys also form
 * `EarningsKind`.
 */
const kinds = {
  commission: { title: '流量主广告激励', unit: '元', mode: 'commission', check: 'advertiser.checkCommissionDaily', claim: 'advertiser.claimCommissionDaily' },
  allowance: { title: '运营师服务津贴到账', unit: '福袋', mode: 'fudai', check: 'operator.checkAdAllowance', claim: 'operator.claimAdAllowance' },
  dividend: { title: '平台广告主流量津贴到账', unit: '福袋', mode: 'fudai', check: 'advertiser.checkDividend', claim: 'advertiser.claimDividend' },
} as const

export type EarningsKind = keyof typeof kinds

interface Offer {
  amount: string
  limitReached: boolean
  packageLimitReached: boolean
}

/**
 * Each group of routes has the result in another place of the reply.
 * @shaped
 */
function readCheck(reply: unknown): Partial<IncentiveCheckResult> {
  if (!isRecord(reply) || reply.type === 'error')
    return {}
  // Takes the first object of `redirect` and `message`, or else the reply itself, and then looks
  // inside its `data`. `{ message: { data: x } }` and `{ redirect: x }` both give x, if x has no
  // `data` object of its own. A `message` that is text is passed over.
  const payload = [reply.redirect, reply.message].find(isRecord) ?? reply
  return isRecord(payload.data) ? payload.data : payload
}

/** Announces earnings of one kind when no other overlay is open. */
export function useEarnings(kind: EarningsKind, isShown: () => boolean) {
  const { title, unit, mode, check, claim } = kinds[kind]
  const { isOnTop } = usePage()
  const visible = ref(false)
  const offer = shallowRef<Offer>({ amount: '0.00', limitReached: false, packageLimitReached: false })
  const { busy: claiming, runExclusive } = useBusy()
  const requests = useLatestRequest()
  const post = idempotentPost()
  /** Tells the claims of two offers apart, since all claims send the same data. */
  let offerId = ''

  async function checkEarnings() {
    // A new check must not exchange the offer under the member's eyes.
    if (visible.value)
      return
    const isLatest = requests.begin()
    const waiting = readCheck(await core.get(check, {}, { quiet: true }))
    const amount = waiting.total_amount ?? 0
    const limitReached = kind === 'commission' && !!waiting.limit_reached
    const packageLimitReached = kind === 'commission' && !!waiting.package_limit_reached
    // An amount of 0 is announced only if a limit explains it, and the limits count for
    // commissions alone. Without `has_pending` a limit shows nothing.
    if (!waiting.has_pending || (amount <= 0 && !limitReached && !packageLimitReached))
      return
    // This can take as long as another overlay stays open, hence the conditions below are tested
    // after it.
    await whenUncovered()
    // Members who have opened something else see the popup on their next visit.
    if (!isLatest() || !isOnTop() || !isShown())
      return
    offer.value = { amount: amount.toFixed(2), limitReached, packageLimitReached }
    // One id per announcement: a repeated claim of this offer reuses it, and the next offer gets
    // another.
    offerId = newId()
    visible.value = true
  }

  const collect = () => runExclusive(async () => {
    try {
      const reply = await post<ServerReply>(claim, {}, { quiet: true, isRepeatable: true }, { offerId })
      // A refusal leaves the popup open with the same offer.
      if (reply.type === 'error')
        return core.toast(String(reply.message || '领取失败，请重试'))
      visible.value = false
      core.toast('领取成功', undefined, 'success')
    }
    catch (error) {
      // Errors other than failed calls, and a lost session, are passed on to the caller; other
      // failed calls keep the offer open for another try.
      if (!(error instanceof CallFailed) || error.reason === 'session')
        throw error
      core.toast('网络异常，请重试')
    }
  })

  function upgrade(page: string) {
    visible.value = false
    core.navito(page)
  }

  return { title, unit, mode, visible, offer, claiming, check: checkEarnings, collect, upgrade }
}
