/*
 * Tells the phone whether the member has a pay password, sets a new one, or opens it for a
 * payment. Opening needs either a code sent to the member's mobile number or the password itself.
 */
import type { PayPassportState } from '../../../src/page-credit/passport/passport.dto'
import { checkPassport, hasPayPassword, openPayPassword, setPayPassword } from '../../money/payPassword'
import type { Call, Routes } from '../../routing'
import { Refusal, signedIn, success, text } from '../../routing'
import { isSentCode } from '../../signIn/verification'

function state(call: Call): PayPassportState {
  const member = signedIn(call)
  return { title: '支付密码', verifyCode: member.mobile !== '', payPassport: hasPayPassword(call.data, member) }
}

export const routes: Routes = {
  async 'credit/payPassport'(call) {
    const { data, params } = call
    if (call.method === 'GET')
      return state(call)

    const member = signedIn(call)
    if (text(params.setPayPasspost)) {
      await setPayPassword(data, member, params.password)
      return success('支付密码设置成功')
    }
    if (text(params.verifyCode)) {
      // A member without a mobile number is refused before any code is compared.
      if (!member.mobile || !isSentCode(call, member.mobile, member.regcode, params.code))
        throw new Refusal('验证码错误或已失效')
    }
    else {
      await checkPassport(call, params.password)
    }
    // Both ways of proving identity meet here, and a failed one has thrown before.
    await data.whenFree(() => openPayPassword(data, member))
    return success('验证通过')
  },
}
