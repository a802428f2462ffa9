import { computed, ref, shallowRef } from 'vue'
import { useTitledList } from '@/composables/useTitledList'
import { core } from '@/core'
import { onLoad } from '@/platform/pages'
import type { FundsLog } from './creditRecord.dto'

/** The transactions of the chosen account. */
export function useLedger() {
  const tabs = shallowRef<{ key: string, name: string }[]>([])
  const account = ref('credit2')

  const { title, list } = useTitledList({
    title: '资金记录',
    fetch: page => core.get<FundsLog>('credit/record', { op: account.value, page }),
    rows({ ops, logs }: FundsLog) {
      tabs.value = Object.entries(ops).map(([key, name]) => ({ key, name }))
      return logs
    },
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
