import type { Routes } from '../../routing'
import { hashPassword, isPassword } from '../../base/passwords'
import { changeSettings, memberSettingsOf, teenagerPasswords } from '../../data/members'
import { Refusal, signedIn, success, whole } from '../../routing'
import { FailedAttempts } from '../../signIn/failedAttempts'

const LONGEST_PASSWORD = 100

export const routes: Routes = {
  'member/teenagerStatus': call => ({ enable: memberSettingsOf(call.data, signedIn(call).uid).teenager }),

  async 'member/teenager'(call) {
    const { data, params, use, address } = call
    const { uid } = signedIn(call)
    // Blanks belong to it.
    const password = typeof params.password === 'string' ? params.password : ''
    if (!password || password.length > LONGEST_PASSWORD)
      throw new Refusal('请输入独立密码')
    const isOn = memberSettingsOf(data, uid).teenager === 1

    if (whole(params.enable) === 1) {
      if (isOn)
        throw new Refusal('青少年模式已开启')
      const hash = await hashPassword(password)
      await data.whenFree(() => {
        data.remove(teenagerPasswords, { uid })
        data.add(teenagerPasswords, { uid, hash })
        changeSettings(data, uid, { teenager: 1 })
      })
      return success('青少年模式已开启')
    }

    if (isOn) {
      const right = use(FailedAttempts).begin(`teenager ${uid}`, address)
      if (!await isPassword(password, data.find(teenagerPasswords, { uid })?.hash ?? ''))
        throw new Refusal('独立密码不正确')
      right()
      await data.whenFree(() => changeSettings(data, uid, { teenager: 0 }))
    }
    return success('青少年模式已关闭')
  },
}
