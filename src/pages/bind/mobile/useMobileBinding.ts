/*
 * Binds a mobile number or replaces the bound one, and sets a login password if the member has
 * none. The reply decides which fields are required; the checks for password and number are shared
 * between requesting a code and submitting. A member sent here by the server is held by the forced
 * step until a number is bound, and goes to the home page afterwards instead of back.
 */
import { computed, reactive, ref } from 'vue'
import { useSliderCheck } from '@/components/forms/SliderCheck/useSliderCheck'
import { useCodeButton } from '@/composables/useCodeButton'
import { useForcedStep } from '@/composables/useForcedStep'
import { usePageData } from '@/composables/usePageData'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad, onShow } from '@/platform/pages'
import { mainland, regionOf, type Region } from '@/utils/signIn/callingCodes'
import { isMobileNumber } from '@/utils/signIn/userNames'
import type { MobileBindingInfo } from './mobileBinding.dto'

const MIN_PASSWORD_LENGTH = 6

/** Until the server has answered, and if it refuses: whoever must bind a number can't leave the page. */
const defaults: MobileBindingInfo = { title: '绑定手机号', mobile: '', verifycode: false, needpassword: false }

export function useMobileBinding() {
  const { data: info, loaded, failed, load: read } = usePageData<MobileBindingInfo, [], MobileBindingInfo>(() => core.get('bind/mobile'), defaults)
  /** shows the bound number instead of the form */
  const binded = ref(false)
  // A copy, so that changes to the chosen region can't reach the shared constant.
  const region = ref<Region>({ ...mainland })
  // Posted as a whole when binding, so each field added here also goes to the server.
  const postdata = reactive({ oldmobile: '', bindmobile: 'true', mobile: '', verifycode: '', password: '', repassword: '' })

  const slider = useSliderCheck()
  const codeButton = useCodeButton()
  // Before the forced step, which is asked first then: a member who can't leave has nothing to discard.
  const { busy, runExclusive, finish } = useUnsaved(() => postdata, () => false, { isKept: false })
  const { forceRegister, isLocked, syncForceRegister } = useForcedStep({ route: 'bind/mobile', isDone: () => binded.value, reason: '请先绑定手机号' })

  async function load() {
    // Without a reply, or with an empty number, the form is shown.
    binded.value = Boolean((await read())?.mobile)
  }

  onLoad(load)
  onShow(syncForceRegister)

  // Reports the first problem only, and none if no password is needed. With five characters the
  // length is reported, even if the repetition differs too.
  function passwordError(): string | undefined {
    const { password, repassword } = postdata
    if (!info.value.needpassword)
      return undefined
    if (!password)
      return '请设置APP登录密码'
    if (password.length < MIN_PASSWORD_LENGTH)
      return `APP登录密码至少${MIN_PASSWORD_LENGTH}位`
    if (password !== repassword)
      return '两次输入的登录密码不一致'
  }

  // The format depends on the chosen region, so the same digits may pass for one calling code and
  // fail for another.
  function mobileError(): string | undefined {
    if (!postdata.mobile)
      return '请输入您的新手机号'
    if (!isMobileNumber(postdata.mobile, region.value.code))
      return '新手机号格式不正确'
  }

  async function sendcode() {
    if (!codeButton.enabled)
      return
    // Checked before the slider, so the member doesn't solve it for a code that can't be sent. The
    // old number isn't asked for until binding.
    const error = passwordError() ?? mobileError()
    if (error) {
      core.toast(error)
      return
    }
    if (!await slider.pass())
      return
    // The callback's result tells the button whether the server accepted the request for a code.
    await codeButton.send(async () => {
      const reply = await core.post<ServerReply>('member/sendcode', { sendcode: 'true', mobile: postdata.mobile, regcode: region.value.code })
      core.toast(String(reply.message ?? ''), reply.redirect, reply.type)
      return core.isSuccess(reply)
    })
  }

  const bind = () => runExclusive(async () => {
    // The chain stops at the first text, in the order password, old number, new number, code. Each
    // check must yield undefined when it passes, as an empty string would end the chain and skip
    // the rest. The old number is asked for only if one is bound, and the code only if the server
    // demands it.
    const error = passwordError()
      ?? (info.value.mobile && !postdata.oldmobile ? '请输入您的原手机号' : undefined)
      ?? mobileError()
      ?? (info.value.verifycode && !postdata.verifycode ? '请输入您收到的验证码' : undefined)
    if (error) {
      core.toast(error)
      return
    }
    const reply = await core.post<ServerReply>('bind/mobile', { ...postdata, regcode: region.value.code })
    // The busy state and `finish` come from the same unsaved guard, so the page closes through the
    // guard that watches the form.
    if (core.isSuccess(reply))
      finish(String(reply.message ?? ''), forceRegister.value ? 'home' : 'back')
    else
      core.report(reply)
  })

  return {
    info,
    loaded,
    failed,
    load,
    binded,
    busy,
    region,
    // The picker hands over a text entry, which is turned into a region here; its code is used for
    // the format check and both requests.
    doRegion: (entry: string) => region.value = regionOf(entry),
    postdata,
    slider,
    codeButton,
    isPasswordReady: computed(() => !passwordError()),
    isLocked,
    sendcode,
    bind,
  }
}
