/*
 * Registers the push client id of a phone for the signed-in member, after checking that it has 1
 * to 128 letters, digits, underscores or hyphens.
 */
import type { Routes } from '../routing'
import { Refusal, signedIn, success, text } from '../routing'
import { registerPhone } from '../signIn/sessions'

export const routes: Routes = {
  'jpush/client'(call) {
    const { uid } = signedIn(call)
    const clientid = text(call.params.clientid)
    if (!/^[\w-]{1,128}$/.test(clientid))
      throw new Refusal('参数错误')
    registerPhone(call.data, uid, clientid)
    return success('已登记')
  },
}
