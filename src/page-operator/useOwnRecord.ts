/*
 * Loads the viewer's operator record and settles whether they are a certified operator. The main
 * request fills the shared record, `load` then normalises its two status fields, and a second
 * request follows only if the first leaves the question open.
 */
import { computed } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { applyStates } from '@/shared/operators'
import { toInteger } from '@/shared/values'
import type { ApplicationState, OperatorCentre, OperatorGrade } from './operator.dto'
import { operatorPayloadOf, useOperatorRecord } from './operatorRequests'

const firstGrade: OperatorGrade = { name: '初入江湖', cardpool_reward_yuan: 0, reward_type: 0 }

/**
 * Only null and non-objects give the first grade; the fields of an object are not checked.
 */
export const gradeOf = (grade: unknown): OperatorGrade => typeof grade === 'object' && grade ? grade as OperatorGrade : firstGrade

/** The viewer's own operator record. Older servers leave out `is_operator` or `apply_status`, so they are derived or requested separately. */
export function useOwnRecord(failureText?: string) {
  const { data, loaded, missing, load: ask } = useOperatorRecord<OperatorCentre>('operator.center', reply => operatorPayloadOf<OperatorCentre>(reply), { is_operator: false, apply_status: 0 }, { failureText })

  async function load() {
    // The changing `_t` makes each request's query differ, so a cached reply does not match it.
    const payload = await ask({ _t: Date.now() })
    if (!payload)
      return
    const apply_status = toInteger(data.value.apply_status)
    data.value = { ...data.value, apply_status, is_operator: Boolean(data.value.is_operator) || apply_status === applyStates.certified }
    // Looks into the payload because the record itself always has `apply_status`, from its initial
    // value.
    if (data.value.is_operator || 'apply_status' in payload)
      return
    // This request is quiet: if it fails or is refused, the state derived above stands.
    const reply = await core.get<ServerReply | null>('operator.precheck', { _t: Date.now() }, { quiet: true }).catch(() => undefined)
    if (reply?.type !== 'error' && toInteger(operatorPayloadOf<ApplicationState>(reply)?.current_status) === applyStates.certified)
      data.value = { ...data.value, is_operator: true, apply_status: applyStates.certified }
  }

  return { data, loaded, missing, load, isCertified: computed(() => data.value.is_operator && data.value.apply_status === applyStates.certified) }
}
