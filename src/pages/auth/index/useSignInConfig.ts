import { ref, shallowRef, triggerRef } from 'vue'
import { core } from '@/core'
import { onShow, usePage } from '@/platform/pages'
import { keepDocuments } from '@/utils/signIn/signInDocuments'
import type { SignInConfig } from './auth.dto'
import type { SignInState } from './signInState'

interface Options {
  applyAgreementState: (config: SignInConfig) => void
  /** aborts with the page */
  signal: AbortSignal
}

export function useSignInConfig(state: SignInState, { applyAgreementState, signal }: Options) {
  const page = usePage()
  /** The latest reply: nothing before the first one and after a refusal. */
  const loaded = shallowRef<SignInConfig>()

  /** Without a configuration the page knows neither the ways in nor what has to be agreed to. */
  const configFailed = ref(false)

  async function loadConfig() {
    configFailed.value = false
    // The page itself says that a first try failed.
    const reply = await core.get<SignInConfig>('auth', {}, { signal, quiet: !loaded.value }).catch((error: unknown) => {
      configFailed.value = !loaded.value
      throw error
    })
    if (core.isServerReply(reply)) {
      loaded.value = undefined
      // Whoever waits for the configuration hears of a first refusal, too.
      triggerRef(loaded)
      core.report(reply, true)
      return
    }
    const config: SignInConfig = { ...reply, quicklogin: reply.quicklogin ?? true }
    applyAgreementState(config)
    state.data = config
    state.regMobile = 'mobile' in config.regMethods
    if (config.title)
      page.setTitle(config.title)
    keepDocuments(config)
    loaded.value = config
  }

  onShow(loadConfig)
  return { loaded, configFailed, loadConfig }
}
