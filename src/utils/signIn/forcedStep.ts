import { core } from '@/core'
import { relaunch } from '@/core/openModes'
import { storage } from '@/platform/storage'
import type { ForcedStep } from './forcedStep.dto'

/** storage key; set until the member has completed a required step, such as binding a mobile number */
const FORCED_STEP_KEY = 'register_force_guard'

export const isStepDue = (): boolean => Boolean(storage.get(FORCED_STEP_KEY))

/** Handles the start reply. False for a refusal, which signs the member out, and for a required step, whose page is opened. */
export function passForcedStep(reply: ForcedStep): boolean {
  if (core.isServerReply(reply)) {
    core.report(reply)
    core.logout()
    return false
  }
  if (reply.redirect) {
    storage.set(FORCED_STEP_KEY, 1)
    core.navito(reply.redirect, { forceRegister: 1 }, relaunch)
    return false
  }
  storage.remove(FORCED_STEP_KEY)
  return true
}
