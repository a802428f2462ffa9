import { core } from '@/core'
import { inPlace } from '@/core/openModes'
import { PAY_PASSWORD_LENGTH } from '@/shared/payPassword'

/** For a member without a pay password. */
export async function offerPassport() {
  if (await core.confirm('您还未设置支付密码，是否现在设置？', '设置支付密码', { confirmText: '去设置', cancelText: '以后再说' }))
    core.navito('credit/passport', {}, inPlace)
}

/** The digits as requests carry them, once the server has accepted them; nothing, and the keys again, when it hasn't. */
export async function checkPassport(digits: number[], askAgain: () => void): Promise<string | undefined> {
  if (digits.length !== PAY_PASSWORD_LENGTH) {
    core.toast('请输入正确的支付密码')
    askAgain()
    return
  }
  const passport = core.desensitize(digits.join(''), String(core.userinfo.uid))
  const reply = await core.post('credit/payPassport', { password: passport, verifyPassport: '1' }, { mask: true })
  if (core.isSuccess(reply))
    return passport
  core.report(reply)
  askAgain()
}
