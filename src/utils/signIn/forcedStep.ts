import { core } from '@/core'
import { relaunch } from '@/core/openModes'
import { storage } from '@/platform/storage'
import type { ForcedStep } from './forcedStep.dto'

/** set until the member has done what the server wants first, such as to bind a mobile number */
const key = 'register_force_guard'

export const isStepDue = (): boolean => Boolean(storage.get(key))

/** False for a reply that holds no data: a refusal, which ends the session, or a step to do first. */
export function passForcedStep(reply: ForcedStep): boolean {
  if (core.isServerReply(reply)) {
    core.report(reply)
    core.logout()
    return false
  }
  if (reply.redirect) {
    storage.set(key, 1)
    core.navito(reply.redirect, { forceRegister: 1 }, relaunch)
    return false
  }
  storage.remove(key)
  return true
}
