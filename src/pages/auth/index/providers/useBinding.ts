/*
 * Sends the requests of a sign-in through another provider and leads the member through the steps
 * that the server demands in between. `ask` keeps the request and the reply of an unfinished step
 * and opens its dialog through `state.modalName`. The submit functions answer that dialog by
 * calling `ask` again with the kept fields and their own, until a reply demands nothing more and
 * the sign-in is finished.
 */
import { reactive } from 'vue'
import type { useSliderCheck } from '@/components/forms/SliderCheck/useSliderCheck'
import { useCodeButton } from '@/composables/useCodeButton'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { mainland } from '@/utils/signIn/callingCodes'
import { isMobileNumber } from '@/utils/signIn/userNames'
import type { SignInReply } from '../auth.dto'
import type { SignInState } from '../signInState'
import type { useSubmit } from '../useSubmit'

type Fields = Record<string, unknown>

interface Services extends ReturnType<typeof useSubmit> {
  slider: ReturnType<typeof useSliderCheck>
}

/** The steps that an account of another provider may need before signing in: binding a mobile number, or an existing account. */
export function useBinding(state: SignInState, { submit, finishSignIn, slider }: Services) {
  const bindData = reactive({ mobile: '', code: '', username: '', password: '' })
  const bindCodeButton = useCodeButton()

  /** The last request and its reply; the next step has to send both again. */
  let tempLoginParams: Fields = {}
  let tempLoginRes: Partial<SignInReply> = {}

  /** Sends a step. The reply opens the next step or completes the sign-in. */
  async function ask(
    route: string,
    params: Fields,
    refused: (reply: ServerReply) => void = reply => core.report(reply),
    target = state.redirecturl,
  ) {
    let refusal: SignInReply | undefined
    // `submit` returns a reply only on success and hands a refusal to the callback. Both are
    // looked at, because a refusal can demand a binding too. With neither, the dialog and the kept
    // fields stay as they are.
    const reply = await submit(route, params, answer => refusal = answer)
    const answer = reply ?? refusal
    if (!answer)
      return

    // The mobile number comes first: a reply with both flags at 1 opens "bindMobile". Only the
    // number 1 counts, not the text "1".
    const step = answer.needBindMobile === 1 ? 'bindMobile' : answer.needBindAccount === 1 ? 'bindAccount' : ''
    if (step) {
      tempLoginParams = params
      tempLoginRes = answer
      state.modalName = step
    }
    else if (!reply) {
      refused(answer)
    }
    else {
      state.modalName = ''
      finishSignIn(reply.member, target, String(reply.message ?? ''))
    }
  }

  // Later spreads win: the step's own fields replace those of the reply, which replace those of
  // the request. As `ask` keeps the merged fields, a second step still sends those of the first.
  const merged = (own: Fields): Fields => ({ ...tempLoginParams, ...tempLoginRes, ...own })

  function withIds() {
    const { openId, unionId } = tempLoginRes
    // A sign-in without a profile has no `userinfo`; spreading `undefined` then leaves just the
    // two ids.
    return { ...tempLoginParams.userinfo as Fields | undefined, openId, unionId }
  }

  async function sendBindCode() {
    if (!bindCodeButton.enabled)
      return
    const { mobile } = bindData
    if (!isMobileNumber(mobile, mainland.code)) {
      core.toast('手机号格式不正确')
      return
    }
    // Comes after the check of the number, so a mistyped number costs no slider check.
    if (!await slider.pass())
      return
    await bindCodeButton.send(async () => {
      const fields = { mobile, sendcode: 'true', regcode: state.region.code, uid: tempLoginRes.uid ?? 0, authkey: state.data.authkey }
      const reply = await core.post<ServerReply>('auth/sendBindCode', fields)
      core.toast(String(reply.message ?? ''), reply.redirect, reply.type)
      return core.isSuccess(reply)
    })
  }

  async function submitBindMobile() {
    const { mobile, code } = bindData
    const missing = !mobile ? '请输入手机号' : !code ? '请输入验证码' : ''
    if (missing) {
      core.toast(missing)
      return
    }
    const { openId, unionId } = tempLoginRes
    await ask('auth/bindMobile', merged({ mobile, verifycode: code, openId, unionId, bind_mobile_confirm: 1 }))
  }

  async function submitBindAccountNew() {
    const { fromuid, gid, redirecturl } = state
    // Only ids above 0 are sent: `fromuid` 7 with `gid` 0 gives { fromuid: 7 }, as spreading
    // `false` adds nothing. A `gid` above 0 also replaces the usual target with the home page for
    // that `gid`.
    const origin = { ...fromuid > 0 && { fromuid }, ...gid > 0 && { gid } }
    const target = gid > 0 ? core.page('index/index', { gid }) : redirecturl
    await ask('auth/quicklogin', merged({ userinfo: withIds(), create_new_account: 1, ...origin }), undefined, target)
  }

  async function submitBindAccountExist() {
    const { username, password } = bindData
    const missing = !username ? '请输入账号' : !password ? '请输入密码' : ''
    if (missing) {
      core.toast(missing)
      return
    }
    await ask('auth/quicklogin', merged({ userinfo: withIds(), bind_username: username, bind_password: password, bind_exist_account: 1 }))
  }

  return { ask, bindData, bindCodeButton, sendBindCode, submitBindMobile, submitBindAccountNew, submitBindAccountExist }
}
