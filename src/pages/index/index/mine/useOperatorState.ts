/*
 * Holds the operator state of the member and fetches it again when a binding or an application
 * changes. Nothing is fetched on setup, so the caller starts the first `refreshOperatorMineState`;
 * until then the defaults apply.
 */
import { shallowRef } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { useEvent } from '@/platform/events'
import { isRecord } from '@/shared/values'
import { type OperatorMineState, defaultOperatorState } from './operatorState'

declare module '@/platform/events' {
  interface AppEvents {
    OperatorBindingChanged: { action: 'bound' | 'unbound', operator_uid: number }
    OperatorApplyStatusChanged: unknown
  }
}

interface MineStateReply extends ServerReply {
  data?: Partial<OperatorMineState>
  message?: { data?: Partial<OperatorMineState> } | string
}

/** The state of the operator features for the member. */
export function useOperatorState() {
  // This is the shared default object itself, so the value must be replaced as a whole and not
  // changed in place.
  const operatorMineState = shallowRef(defaultOperatorState)

  async function refreshOperatorMineState() {
    const reply = await core.get<MineStateReply>('operator.mineState', { _t: Date.now() }, { quiet: true }).catch(() => undefined)
    // A failed refresh keeps the last known state.
    if (!reply || reply.type === 'error')
      return
    const { data } = isRecord(reply.message) ? reply.message : reply
    // Fields missing from the reply return to their defaults, not to their previous values.
    operatorMineState.value = { ...defaultOperatorState, ...data }
  }

  useEvent('OperatorBindingChanged', refreshOperatorMineState)
  useEvent('OperatorApplyStatusChanged', refreshOperatorMineState)
  return { operatorMineState, refreshOperatorMineState }
}
