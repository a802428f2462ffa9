/*
 * Pages through the commission orders of one route in two tabs, yuan and flow tickets. Changing
 * `view` resets the list, and `fetch` reads the current tab for each page.
 */
import { ref, watch } from 'vue'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import { usePage } from '@/platform/pages'
import type { CommissionOrder, CommissionOrderPage } from './distribution.dto'

/** Each row knows its own currency, because the rows of the other tab stay visible until the new ones arrive. */
export type CommissionOrderRow = CommissionOrder & { inTickets: boolean }

export function useCommissionOrders(route: string) {
  const { page: { query }, setTitle } = usePage()
  // Anything but 1 in the query falls back to 0.
  const view = ref(Number(query.view) === 1 ? 1 : 0)
  const title = ref('分销订单')

  const list = usePagedList<CommissionOrderRow>({
    async fetch(page) {
      const reply = await core.ask<CommissionOrderPage>(route, { page, view: view.value }, { stay: page > 1 })
      if (!reply)
        return
      if (page === 1) {
        title.value = reply.title
        setTitle(reply.title)
      }
      // The currency comes from the reply, because `view` may have changed while the request ran.
      return { rows: reply.orders.map(order => ({ ...order, inTickets: reply.view !== 0 })) }
    },
    key: ({ tid }) => tid,
  })

  watch(view, () => list.reset())
  return { title, view, list }
}
