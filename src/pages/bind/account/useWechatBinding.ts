/*
 * Shows and changes the member's WeChat bindings for the public account, the app and the mini
 * program. Every showing of the page loads the bindings, and tabs and the forced step are derived
 * from that one reply. Binding and unbinding share one busy state with saving the QR code, and
 * both load again after success instead of editing the data here.
 */
import { computed, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { useForcedStep } from '@/composables/useForcedStep'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad, onPullDownRefresh, onShow } from '@/platform/pages'
import { providers, providerUserInfo, signInWithProvider } from '@/platform/signInProviders'
import { savePicture } from '@/utils/media/savePicture'
import { changeOrReload } from '@/utils/requests/changeOrReload'
import type { WechatBindingInfo } from './accountBinding.dto'

type WechatPanel = 'account' | 'weixin' | 'wxapp'

const FULL_ACCOUNT = 4

const warnings: Record<WechatPanel, string> = {
  account: '解除后将无法接收公众号通知，使用公众号登录将创建新的账户',
  weixin: '解除后在APP上使用该微信登录将绑定新账户',
  wxapp: '解除后在小程序上使用该微信登录将绑定新账户',
}

export function useWechatBinding() {
  const { data: info, failed, load } = usePageData(() => core.get<WechatBindingInfo>('bind/account'))
  const { busy, runExclusive } = useBusy()
  const chosen = ref<WechatPanel>('account')
  const appweixin = ref(false)

  // The step counts as done when the member follows the public account, not when an account is
  // bound.
  const { isLocked, syncForceRegister } = useForcedStep({ route: 'bind/account', isDone: () => Boolean(info.value?.hasfocus), reason: '请先关注微信公众号' })

  const tabs = computed(() => {
    // A tab is shown if its binding is possible here or already exists. With level 4, no WeChat
    // provider, both ids 0 and a platform other than wxapp, only the public account remains.
    // Before the first reply the ids count as 0.
    const all: { key: WechatPanel, name: string, shown: boolean }[] = [
      { key: 'account', name: '公众号', shown: info.value?.level === FULL_ACCOUNT },
      { key: 'weixin', name: 'APP', shown: appweixin.value || (info.value?.weixin.id ?? 0) > 0 },
      { key: 'wxapp', name: '小程序', shown: core.platform === 'wxapp' || (info.value?.wxapp.id ?? 0) > 0 },
    ]
    return all.filter(tab => tab.shown)
  })

  const currtab = computed({
    // When a binding is removed, its tab disappears. The QR code to follow is shown even if the site has no tab for it.
    get: () => tabs.value.some(({ key }) => key === chosen.value) ? chosen.value : 'account',
    // Stores the choice as it is; the getter alone checks it against the tabs. A chosen tab that
    // vanishes and comes back is therefore selected again.
    set: key => chosen.value = key,
  })

  onLoad(async () => {
    appweixin.value = (await providers()).includes('weixin')
  })
  // The order matters: the server is asked for the next step only after fresh data has arrived. A
  // member who has followed the account elsewhere is noticed on returning.
  onShow(async () => {
    if (await load())
      await syncForceRegister()
  })
  onPullDownRefresh(load)

  // Returns undefined if signing in or reading the profile throws. The member has been told by
  // then, so callers just stop.
  async function weixinUser() {
    try {
      await signInWithProvider('weixin')
      return await providerUserInfo('weixin')
    }
    catch (error) {
      console.warn('Authorising with WeChat failed:', error)
      core.toast('授权失败')
    }
  }

  const bind = () => runExclusive(async () => {
    const userinfo = await weixinUser()
    if (!userinfo)
      return
    const reply = await core.post<ServerReply>('bind/account', { provider: 'weixin', userinfo, bindwx: 'true' })
    if (!core.isSuccess(reply)) {
      core.report(reply)
      return
    }
    core.toast('绑定成功！', undefined, 'success')
    await load()
  })

  // The warning belongs to the tab, as each binding has its own consequence. Declining it sends
  // nothing.
  const unbind = (provider: WechatPanel) => runExclusive(async () => {
    if (!await core.confirm(warnings[provider], '解除绑定'))
      return
    const reply = await changeOrReload(core.post<ServerReply>('bind/unbind', { provider }), load)
    if (core.isSuccess(reply))
      await load()
    else
      core.report(reply)
  })

  // Needs loaded data, because `info` is empty until the first reply.
  const saveQrcode = () => runExclusive(() => savePicture(info.value!.qrcode, '', { done: '保存成功！', failed: '保存失败，请重试' }))

  return {
    info,
    failed,
    load,
    busy,
    tabs,
    currtab,
    isLocked,
    bind,
    unbind,
    saveQrcode,
  }
}
