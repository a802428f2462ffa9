import { computed, ref, shallowRef } from 'vue'
import { core } from '@/core'
import { onLoad, usePage } from '@/platform/pages'
import { usePagedList } from '@/utils/usePagedList'
import { pageRows } from '../pageRows'
import type { FundsLog } from './types'

/** The movements of one account at a time. */
export function useLedger() {
  const { setTitle } = usePage()
  const title = ref('资金记录')
  const tabs = shallowRef<{ key: string, name: string }[]>([])
  const account = ref('credit2')

  const list = usePagedList({
    async fetch(page) {
      const op = account.value
      const reply = await core.get<FundsLog>('credit/record', { op, page })
      if (core.isServerReply(reply)) {
        core.report(reply)
        return
      }
      if (page === 1) {
        title.value = reply.title
        setTitle(reply.title)
        tabs.value = Object.entries(reply.ops).map(([key, name]) => ({ key, name }))
      }
      return pageRows(reply.logs, page)
    },
    key: row => row.id,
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
