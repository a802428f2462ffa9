import { core } from '@/core'
import { inPlace } from '@/core/openModes'
import { newId } from '@/platform/newId'
import { PAY_PASSWORD_LENGTH } from '@/shared/payPassword'

/** Offers to set a pay password, for members without one. */
export async function offerPassport() {
  if (await core.confirm('您还未设置支付密码，是否现在设置？', '设置支付密码', { confirmText: '去设置', cancelText: '以后再说' }))
    core.navito('credit/passport', {}, inPlace)
}

/**
 * Checks the entered pay password with the server and gives it as further requests need it. If it is wrong, the member
 * sees why and `askAgain` is called.
 */
export async function checkPassport(digits: number[], askAgain: () => void): Promise<string | undefined> {
  if (digits.length !== PAY_PASSWORD_LENGTH) {
    core.toast('请输入正确的支付密码')
    askAgain()
    return
  }
  const passport = core.desensitize(digits.join(''), String(core.userinfo.uid))
  // A check is no new action. With a key of its own, it leaves an unanswered payment its key.
  const reply = await core.post('credit/payPassport', { password: passport, verifyPassport: '1' }, { mask: true, mayBeLost: true, isApart: true, requestid: newId() })
  if (core.isSuccess(reply))
    return passport
  core.report(reply)
  askAgain()
}
