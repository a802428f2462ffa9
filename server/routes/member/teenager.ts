/*
 * Reports the teenager mode and switches it on or off. Both directions need the mode's password
 * and are awaited, so success is reported only once the switch has gone through.
 */
import { memberSettingsOf } from '../../data/members'
import { endTeenagerMode, startTeenagerMode } from '../../members/teenagerMode'
import type { Routes } from '../../routing'
import { Refusal, signedIn, success, whole } from '../../routing'

const MAX_PASSWORD_LENGTH = 100

export const routes: Routes = {
  'member/teenagerStatus': call => ({ enable: memberSettingsOf(call.data, signedIn(call).uid).teenager }),

  async 'member/teenager'(call) {
    const { data, params } = call
    const { uid } = signedIn(call)
    // Not `text()`: spaces at both ends belong to a password.
    const password = typeof params.password === 'string' ? params.password : ''
    if (!password || password.length > MAX_PASSWORD_LENGTH)
      throw new Refusal('请输入独立密码')
    // Only 1 starts the mode. Any other value, or none, is a request to end it and has the
    // password checked by `endTeenagerMode`.
    if (whole(params.enable) === 1) {
      await startTeenagerMode(data, uid, password)
      return success('青少年模式已开启')
    }
    await endTeenagerMode(call, uid, password)
    return success('青少年模式已关闭')
  },
}
