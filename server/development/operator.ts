import type { Server } from '../base/services'
import { applyStates, bindingStates } from '../../src/shared/operators'
import { now } from '../base/dates'
import { latestBinding, operatorBindings, operators } from '../data/operators'
import { decisionRoute } from './decisions'

/** On who wants to look after others, or does: an operator who is refused afterwards has lost the right. */
const application = decisionRoute((data, { uid, passed, note }) => {
  const operator = data.find(operators, { uid })
  if (!operator)
    return
  const refused = operator.status === applyStates.waiting ? applyStates.refused : applyStates.revoked
  // Nobody stays bound to somebody who can't look after them any more.
  if (!passed)
    data.change(operatorBindings, { operator: uid, status: bindingStates.active }, { status: bindingStates.ended, reason: '运营师资格已吊销' })
  data.change(operators, { uid }, { status: passed ? applyStates.certified : refused, reason: passed ? '' : note, audited: now(), cert_no: operator.cert_no || `OV-${new Date().getFullYear()}-${String(uid).padStart(4, '0')}` })
  return data.find(operators, { uid })
})

/** Freezes what binds a member to their operator, or lets it go on. */
const binding = decisionRoute((data, { uid, passed, note }) => {
  const latest = latestBinding(data, uid)
  if (!latest)
    return
  data.change(operatorBindings, { id: latest.id }, { status: passed ? bindingStates.active : bindingStates.frozen, reason: passed ? '' : note })
  return latestBinding(data, uid)
})

export const routes = (server: Server) => application(server).route('/binding', binding(server))
