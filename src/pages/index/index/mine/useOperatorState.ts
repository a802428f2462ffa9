import { shallowRef } from 'vue'
import { core } from '@/core'
import { isRecord } from '@/core/values'
import { useEvent } from '@/platform/events'
import { readOperatorState } from './operatorState'

declare module '@/platform/events' {
  interface AppEvents {
    OperatorBindingChanged: { action: 'bound' | 'unbound', operator_uid: number }
    OperatorApplyStatusChanged: unknown
  }
}

/** What operators are to the member. */
export function useOperatorState() {
  const operatorMineState = shallowRef(readOperatorState())

  async function refreshOperatorMineState() {
    const reply = await core.get<Record<string, unknown>>('operator.mineState', { _t: Date.now() }, { quiet: true }).catch(() => undefined)
    if (!reply || reply.type === 'error')
      return
    const payload = isRecord(reply.message) ? reply.message : reply
    operatorMineState.value = readOperatorState(isRecord(payload.data) ? payload.data : {})
  }

  useEvent('OperatorBindingChanged', refreshOperatorMineState)
  useEvent('OperatorApplyStatusChanged', refreshOperatorMineState)
  return { operatorMineState, refreshOperatorMineState }
}
