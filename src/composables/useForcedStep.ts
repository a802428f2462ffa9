import { computed, ref } from 'vue'
import { core } from '@/core'
import { relaunch } from '@/core/openModes'
import { onBackPress, onLoad } from '@/platform/pages'
import { passForcedStep } from '@/utils/signIn/forcedStep'
import type { ForcedStep } from '@/utils/signIn/forcedStep.dto'
import { useBusy } from './useBusy'

interface Options {
  /** the page's own route, as the server names it */
  route: string
  isDone: () => boolean
  /** the message for a member who tries to leave before that */
  reason: string
}

/**
 * For pages that the server may require first, such as binding a mobile number. The home page then opens them with
 * `forceRegister`, and the member can't go back.
 */
export function useForcedStep({ route, isDone, reason }: Options) {
  const forceRegister = ref(false)
  /** The member can't leave yet. */
  const isLocked = computed(() => forceRegister.value && !isDone())
  const { runExclusive } = useBusy()

  onLoad(query => forceRegister.value = Boolean(query.forceRegister))

  onBackPress(() => {
    if (isLocked.value)
      core.toast(reason)
    return isLocked.value
  })

  /** Leaves the page when the server no longer requires it. */
  const syncForceRegister = () => runExclusive(async () => {
    if (!forceRegister.value)
      return
    const reply = await core.get<ForcedStep>('appmain')
    if (!core.isServerReply(reply) && reply.redirect?.startsWith(route))
      return
    // Also after a refusal: the member is signed out and can't complete the step.
    forceRegister.value = false
    if (passForcedStep(reply))
      core.navito('index/index', {}, relaunch)
  })

  return { forceRegister, isLocked, syncForceRegister }
}
