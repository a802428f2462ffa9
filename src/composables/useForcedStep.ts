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
  /** what a member hears who wants to leave before that */
  reason: string
}

/** The server may want this page done before anything else; the home page then opens it with `forceRegister`. */
export function useForcedStep({ route, isDone, reason }: Options) {
  const forceRegister = ref(false)
  /** The member can't leave yet. */
  const isHeld = computed(() => forceRegister.value && !isDone())
  const { alone } = useBusy()

  onLoad(query => forceRegister.value = Boolean(query.forceRegister))

  onBackPress(() => {
    if (isHeld.value)
      core.toast(reason)
    return isHeld.value
  })

  /** Goes on when the server no longer waits for this page. */
  const syncForceRegister = () => alone(async () => {
    if (!forceRegister.value)
      return
    const reply = await core.get<ForcedStep>('appmain')
    if (!core.isServerReply(reply) && reply.redirect?.startsWith(route))
      return
    // Also after a refusal: nobody is left who could do this step.
    forceRegister.value = false
    if (passForcedStep(reply))
      core.navito('index/index', {}, relaunch)
  })

  return { forceRegister, isHeld, syncForceRegister }
}
