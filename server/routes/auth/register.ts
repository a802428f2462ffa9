/*
 * Registers a member by mobile number; the password is checked and hashed first, because the
 * callback that creates the member can't wait for the hash.
 */
import type { SignInReply } from '../../../src/pages/auth/index/auth.dto'
import { hashPassword } from '../../base/passwords'
import { checkedPassword } from '../../members/registration'
import { registerByMobile } from '../../members/registrationForm'
import type { Routes } from '../../routing'

export const routes: Routes = {
  async 'auth/register'(call): Promise<SignInReply> {
    const password = await hashPassword(checkedPassword(call.params.password))
    return call.data.whenFree(() => registerByMobile(call, password))
  },
}
