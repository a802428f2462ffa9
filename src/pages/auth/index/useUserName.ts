import { core } from '@/core'
import { mainland, regionOf } from '@/utils/signIn/callingCodes'
import { isAccountName, isEmail, isMobileNumber } from '@/utils/signIn/userNames'
import type { AvatarReply } from './auth.dto'
import type { SignInState } from './signInState'

/** Finds out what kind of name is typed and whose it is. */
export function useUserName(state: SignInState) {
  /** At every change of the name. */
  function typeusername() {
    // Address books write numbers in groups.
    const username = state.postdata.username.replace(/\s/g, '')
    state.postdata.username = username
    state.inputfocus = ''
    state.isemail = isEmail(username)
    state.isMobile = isMobileNumber(username, state.region.code)
    if (state.action !== 'login')
      return
    if (state.isMobile || state.isemail || isAccountName(username))
      // A number from elsewhere has no fixed length, so it may still be unfinished.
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

  /** `entry` is a row of the calling codes. */
  function doRegion(entry: string) {
    state.region = regionOf(entry)
    if (state.postdata.username)
      typeusername()
  }

  return { typeusername, doRegion }
}
