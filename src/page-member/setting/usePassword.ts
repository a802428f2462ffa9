/*
 * Holds the password form and checks, posts and clears it. The member is verified by the old
 * password, or by a code once requestCode has had one sent. savePassword trims and checks the
 * input, asks for confirmation where a password exists, and posts; `finish` then updates the
 * record and signs out if an earlier password was replaced.
 */
import { computed, reactive, ref, type Ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { useCodeButton } from '@/composables/useCodeButton'
import { core } from '@/core'
import { confirmSignOut } from '@/utils/signIn/signOut'
import type { CodeReply } from '@/utils/signIn/verificationCode.dto'
import type { AccountRecord } from './setting.dto'
import { signOutSoon } from './signingOut'
import { submit } from './submit'

const MIN_LENGTH = 6

const emptyFields = () => ({ oldpassword: '', verifycode: '', newpassword: '', confirmpassword: '' })

/** Changes the login password. The typed values stay until they are saved. `close` closes the form. */
export function usePassword(record: Ref<AccountRecord>, close: () => void) {
  const { busy: passwordSubmitting, runExclusive } = useBusy()
  const fields = reactive(emptyFields())
  /** How the member is verified: with the old password, or with a code. */
  const verifytype = ref<'pass' | 'code'>('pass')
  // What the server said about the code's delivery. savePassword sends both values back along with
  // the new password.
  const sent = reactive({ sendtype: 'mobile', account: '' })
  const codeButton = useCodeButton(() => true, '重新获取')
  // False for a first password, and once a code has been sent in place of the old one.
  const needsOldPassword = computed(() => record.value.repassport && verifytype.value === 'pass')

  // The result tells codeButton whether a code was sent. It is false for an error reply and for
  // the send type 'none'.
  const requestCode = () => codeButton.send(async () => {
    const reply = await core.post<CodeReply>('member/autosendcode')
    if (!core.isSuccess(reply)) {
      core.report(reply)
      return false
    }
    // In this reply `message` is an object, not a text. If it is missing, the defaults apply.
    const { sendtype = 'mobile', account = '' } = reply.message ?? {}
    if (sendtype === 'none') {
      core.toast('无可用验证方式，请联系管理员重置密码')
      return false
    }
    Object.assign(sent, { sendtype, account })
    // Switched only after a code was sent, so a failed request leaves the old password as the way
    // to verify.
    verifytype.value = 'code'
    core.toast('验证码已发送', undefined, 'success')
    return true
  })

  // Returns the message for the first rule broken, or undefined if the form can be sent. It
  // expects trimmed values: '12345 ' would pass the minimum of 6 with only five real characters.
  function validationError({ oldpassword, verifycode, newpassword, confirmpassword }: typeof fields): string | undefined {
    if (needsOldPassword.value && !oldpassword)
      return '请输入您的原密码'
    if (verifytype.value === 'code' && !verifycode)
      return '请输入您收到的验证码'
    if (!newpassword)
      return '请设置一个新密码'
    if (!confirmpassword)
      return '请输入确认密码'
    if (newpassword.length < MIN_LENGTH)
      return `新密码至少${MIN_LENGTH}位`
    if (newpassword !== confirmpassword)
      return '两次输入的密码不一致'
  }

  const savePassword = () => runExclusive(async () => {
    const typed = {
      oldpassword: fields.oldpassword.trim(),
      verifycode: fields.verifycode.trim(),
      newpassword: fields.newpassword.trim(),
      confirmpassword: fields.confirmpassword.trim(),
    }
    const error = validationError(typed)
    if (error) {
      core.toast(error)
      return
    }
    // Setting a first password doesn't sign the member out, so there is nothing to confirm.
    if (record.value.repassport && !await confirmSignOut('修改后需要重新登录'))
      return
    const proof = { verifytype: verifytype.value, verifyaccount: sent.account, sendtype: sent.sendtype }
    // Without a reply `submit` throws, so `finish` isn't reached and the input stays for another
    // try.
    const reply = await submit('member/password', { savepassword: 'true', ...typed, ...proof }, '网络链接失败，请稍后重试')
    if (core.isSuccess(reply))
      finish()
    else
      core.report(reply || { type: 'error', message: '提交失败，请稍后重试' })
  })

  function finish() {
    // Has to be read before the next line sets `repassport`. Read afterwards it would be false
    // each time, and a first password would sign the member out too.
    const isFirst = !record.value.repassport
    record.value = { ...record.value, repassport: true }
    close()
    verifytype.value = 'pass'
    Object.assign(fields, emptyFields())
    core.toast(isFirst ? '设置成功' : '密码修改成功，请重新登录', undefined, 'success')
    if (!isFirst)
      signOutSoon()
  }

  return { passwordSubmitting, fields, verifytype, sent, codeButton, needsOldPassword, requestCode, savePassword }
}
