/*
 * Offers the sign-in providers of the platform and turns a provider's authorisation into a sign-in
 * request. `login` checks consent, gets the proof from the provider and passes it to `ask`, which
 * handles bindings and the end of the sign-in. An automatic WeChat sign-in takes the same path:
 * `onLoad` and `onShow` note the request, and the watcher starts it when the configuration has
 * arrived.
 */
import { computed, nextTick, shallowRef, watch } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad, onShow } from '@/platform/pages'
import { providers, providerUserInfo, signInWithProvider, weixinProfile } from '@/platform/signInProviders'
import type { SignInState } from '../signInState'
import type { useSignInConfig } from '../useSignInConfig'
import type { useBinding } from './useBinding'

interface Services extends ReturnType<typeof useSignInConfig>, Pick<ReturnType<typeof useBinding>, 'ask'> {
  hasConsent: () => boolean
}

/** The data that proves to the server who has authorised. */
type Proof = Record<string, unknown>

const messageOf = (error: unknown) => (error instanceof Error && error.message) || '未知错误'

/** Signing in with an account of another provider, such as WeChat. */
export function useProviderSignIn(state: SignInState, { ask, hasConsent, loaded }: Services) {
  const listed = shallowRef<string[]>([])
  // The promise is kept because the automatic sign-in has to wait for it; until then `listed` is
  // empty and `login` would call every provider unsupported.
  const listing = providers().then(names => listed.value = names)
  const quicklogins = computed(() => state.data.quicklogin && !core.system.auditmode.status ? listed.value : [])

  /** Allows one sign-in at a time, including the time in which the provider's own screen is open. */
  async function exclusively(run: () => Promise<Proof | undefined>) {
    state.dosubmiting = true
    try {
      return await run()
    }
    finally {
      state.dosubmiting = false
    }
  }

  async function login(provider: string) {
    if (!hasConsent() || state.dosubmiting)
      return
    if (!listed.value.includes(provider)) {
      core.toast('暂不支持该登录方式')
      return
    }
    const proof = await exclusively(provider === 'weixin' ? authorizeWeixin : () => authorizeUser(provider))
    // Without a proof the authorisation has failed and the member has already seen a toast, so
    // nothing is sent.
    if (proof)
      await ask('auth/quicklogin', { provider, ...proof, ...origin(), appsecret: core.apitoken, clientid: state.postdata.clientid }, tellRefusal)
  }

  const origin = () => ({ ...state.fromuid > 0 && { fromuid: state.fromuid }, ...state.gid > 0 && { gid: state.gid } })

  /** For QQ and Weibo. */
  async function authorizeUser(provider: string) {
    let failureText = '授权失败'
    try {
      await signInWithProvider(provider)
      // From here on the member has authorised, so a failure to read the profile gets a different
      // text.
      failureText = '登录失败，请重试'
      return { userinfo: await providerUserInfo(provider) }
    }
    catch (error) {
      console.warn(`Signing in with ${provider} failed:`, messageOf(error))
      core.toast(failureText)
    }
  }

  async function authorizeWeixin() {
    try {
      const { code } = await signInWithProvider('weixin')
      // A refused profile is no failure: the inner `catch` turns it into `undefined`, and the
      // sign-in continues with the code alone. Only a missing code ends in the outer `catch`.
      const userinfo = await weixinProfile('用于完善您的账户信息').catch(() => undefined)
      if (userinfo)
        return { code, userinfo, bind_exist_account: 0 }
      core.toast('已取消授权，将使用默认信息', undefined, 'loading')
      return { code }
    }
    catch (error) {
      core.toast(`微信登录失败：${messageOf(error)}`)
    }
  }

  function tellRefusal(reply: ServerReply) {
    if (String(reply.message ?? '').includes('该手机号已注册'))
      core.toast('该手机号已注册，请更换手机号')
    else
      core.report(reply)
  }

  // "微信登录" in the login prompt opens this page and starts the sign-in automatically, once for each request.
  let pending = false

  onLoad(({ autoWx }) => {
    pending = autoWx === '1' || autoWx === 'true'
  })

  onShow(() => {
    pending ||= core.pendingAutoWxLogin
    // Cleared at once, so that showing the page again doesn't repeat the request.
    core.pendingAutoWxLogin = false
  })

  watch(loaded, async (config) => {
    const starts = pending && config
    // Reset before the first `await`; otherwise a configuration loaded in the meantime could start
    // a second sign-in.
    pending = false
    if (!starts)
      return
    await Promise.all([listing, nextTick()])
    if (listed.value.includes('weixin'))
      await login('weixin')
    else
      core.toast('当前环境不支持微信一键登录')
  })

  return { quicklogins, login }
}
