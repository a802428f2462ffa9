import { ref, shallowRef, triggerRef } from 'vue'
import { core } from '@/core'
import { onShow, usePage } from '@/platform/pages'
import { keepDocuments } from '@/utils/signIn/signInDocuments'
import type { SignInConfig } from './auth.dto'
import type { SignInState } from './signInState'

interface Options {
  applyAgreementState: (config: SignInConfig) => void
  /** aborted when the page closes */
  signal: AbortSignal
}

export function useSignInConfig(state: SignInState, { applyAgreementState, signal }: Options) {
  const page = usePage()
  /** The latest configuration; undefined before the first one and after a refusal. */
  const loaded = shallowRef<SignInConfig>()

  /** Without a configuration the page doesn't know the available ways to sign in, nor the documents to agree to. */
  const configFailed = ref(false)

  async function loadConfig() {
    configFailed.value = false
    // The page itself shows that the first request has failed.
    const reply = await core.get<SignInConfig>('auth', {}, { signal, quiet: !loaded.value }).catch((error: unknown) => {
      configFailed.value = !loaded.value
      throw error
    })
    if (core.isServerReply(reply)) {
      loaded.value = undefined
      // Watchers also have to be notified if the first request is refused.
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
