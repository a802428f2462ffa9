/*
 * Loads an account's transactions page by page and keeps the tabs and the chosen account in step
 * with the server. The first page's reply supplies the tabs and may correct the account. Choosing
 * a tab sets the account and resets the list.
 */
import { computed, ref, shallowRef } from 'vue'
import { useTitledList } from '@/composables/useTitledList'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import type { FundsLog } from './creditRecord.dto'

/** The transactions of the chosen account. */
export function useLedger() {
  const tabs = shallowRef<{ key: string, name: string }[]>([])
  const account = ref('credit2')

  const { title, list } = useTitledList({
    title: '资金记录',
    async fetch(page) {
      // Remembered for the whole request: if the member changes tabs before the reply arrives,
      // their newer choice isn't overwritten.
      const op = account.value
      const reply = await core.get<FundsLog | ServerReply>('credit/record', { op, page })
      if (page === 1 && !core.isServerReply(reply)) {
        tabs.value = Object.entries(reply.ops).map(([key, name]) => ({ key, name }))
        // The server may show another account than the one asked for.
        if (account.value === op)
          account.value = reply.op || op
      }
      return reply
    },
    rows: ({ logs }: FundsLog) => logs,
  })

  onLoad(({ op }) => { account.value = op || account.value })

  const current = computed({
    get: () => account.value,
    set(op) {
      account.value = op
      void list.reset()
    },
  })

  return { title, tabs, current, list }
}
