/*
 * Lists numbers for sale and starts the purchase of one. The page data already contains the first
 * rows, so page 1 goes through `load` and later pages through `next`. `doBuy` confirms, creates an
 * order and passes the reply's `tid` to the cashier.
 */
import { computed } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { usePageData } from '@/composables/usePageData'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { moveToCashier } from '@/utils/money/cashier'
import type { CuteNumberItem, CuteNumbers } from './cutenumber.dto'

export function useCuteNumbers() {
  const { data, load } = usePageData(() => core.get<CuteNumbers>('cutenumber'))

  const list = usePagedList({
    async fetch(page) {
      // A failed request gives undefined, which is passed on as it is, so a failure stays distinct
      // from an empty page.
      const numbers = page === 1 ? (await load())?.numbers : await next(page)
      return numbers && { rows: numbers }
    },
    key: number => number.id,
  })

  async function next(page: number): Promise<CuteNumberItem[] | undefined> {
    const reply = await core.get<ServerReply & { numbers: CuteNumberItem[] }>('cutenumber/fetch', { page })
    if (core.isSuccess(reply))
      return reply.numbers as CuteNumberItem[]
    core.report(reply)
  }

  // Looks at the rows loaded so far, so a later page with a priced number can still turn it true.
  const iosPurchaseBlocked = computed(() => core.isIosAppProductPaymentDisabled() && list.rows.value.some(({ price }) => price > 0))
  const { runExclusive } = useBusy()

  const doBuy = ({ id: nid, price }: CuteNumberItem) => runExclusive(async () => {
    // A number with the price 0 skips the guard.
    if (price > 0 && core.guardIosProductPayment())
      return
    if (!await core.confirm('提交后请在10分钟内支付，否则可能会被他人抢购', '购买靓号'))
      return
    const reply = await core.post<ServerReply>('cutenumber/create', { nid, buynumber: 'true' })
    if (core.isSuccess(reply))
      moveToCashier({ tid: (reply.message as { tid: string }).tid })
    else
      core.report(reply)
  })

  return { data, list, iosPurchaseBlocked, doBuy }
}
