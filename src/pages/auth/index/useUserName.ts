import { core } from '@/core'
import { mainland, regionOf } from '@/utils/signIn/callingCodes'
import { isAccountName, isEmail, isMobileNumber } from '@/utils/signIn/userNames'
import type { AvatarReply } from './auth.dto'
import type { SignInState } from './signInState'

/** Detects the kind of the user name and shows the avatar of the member. */
export function useUserName(state: SignInState) {
  /** Called on each change of the user name. */
  function typeusername() {
    // Numbers copied from an address book may contain spaces.
    const username = state.postdata.username.replace(/\s/g, '')
    state.postdata.username = username
    state.inputfocus = ''
    state.isemail = isEmail(username)
    state.isMobile = isMobileNumber(username, state.region.code)
    if (state.action !== 'login')
      return
    if (state.isMobile || state.isemail || isAccountName(username))
      // Foreign numbers have no fixed length, so they may still be incomplete.
      doAvatar(username, state.isMobile && state.regMobile && state.region.code === mainland.code)
    else
      showLogo()
  }

  function showLogo() {
    state.avatar = core.system.logo
  }

  async function doAvatar(username: string, mayRegister: boolean) {
    const { authkey } = state.data
    const { code: regcode } = state.region
    const reply = await core.post<AvatarReply>('auth/getavatar', { username, authkey, getavatar: true, regcode }, { quiet: true }).catch(() => undefined)
    const isLate = username !== state.postdata.username || regcode !== state.region.code || state.action !== 'login'
    if (!reply || isLate)
      return

    if (core.isSuccess(reply)) {
      state.avatar = reply.data?.avatar || core.system.logo
      if (state.postdata.mode === 'password')
        state.inputfocus = 'password'
    }
    else if (state.isMobile || state.isemail) {
      showLogo()
      if (mayRegister)
        state.action = 'register'
    }
  }

  /** `entry` is an entry of the country calling codes. */
  function doRegion(entry: string) {
    state.region = regionOf(entry)
    if (state.postdata.username)
      typeusername()
  }

  return { typeusername, doRegion }
}
