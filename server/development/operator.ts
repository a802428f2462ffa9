import { applyStates, bindingStates } from '../../src/shared/operators'
import { now } from '../base/dates'
import type { Server } from '../base/services'
import { latestBinding, operatorBindings, operators } from '../data/operators'
import { decisionRoute } from './decisions'

/**
 * Decides on an application to become an operator. Refusing somebody who is an operator already revokes the
 * certificate.
 */
const application = decisionRoute((data, { uid, passed, note }) => {
  const operator = data.find(operators, { uid })
  if (!operator)
    return
  const refused = operator.status === applyStates.waiting ? applyStates.refused : applyStates.revoked
  // Members aren't bound to somebody who is no operator any more.
  if (!passed)
    data.change(operatorBindings, { operator: uid, status: bindingStates.active }, { status: bindingStates.ended, reason: '运营师资格已吊销' })
  data.change(operators, { uid }, { status: passed ? applyStates.certified : refused, reason: passed ? '' : note, audited: now(), cert_no: operator.cert_no || `OV-${new Date().getFullYear()}-${String(uid).padStart(4, '0')}` })
  return data.find(operators, { uid })
})

/** Freezes the binding between a member and their operator, or makes it active again. */
const binding = decisionRoute((data, { uid, passed, note }) => {
  const latest = latestBinding(data, uid)
  if (!latest)
    return
  data.change(operatorBindings, { id: latest.id }, { status: passed ? bindingStates.active : bindingStates.frozen, reason: passed ? '' : note })
  return latestBinding(data, uid)
})

export const routes = (server: Server) => application(server).route('/binding', binding(server))
