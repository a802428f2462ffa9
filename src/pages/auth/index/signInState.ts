import { reactive } from 'vue'
import { core } from '@/core'
import { mainland, type Region } from '@/utils/signIn/callingCodes'
import type { SignInConfig } from './auth.dto'
import { defaultConfig } from './signInConfig'

/** What the panels of the sign-in page share. */
export function createSignInState() {
  return reactive({
    action: 'login' as 'login' | 'register',
    data: { ...defaultConfig } as SignInConfig,
    postdata: {
      username: '',
      mode: 'password' as 'password' | 'code',
      password: '',
      verifycode: '',
      isagree: true,
      /** of the phone's push service */
      clientid: '',
      // Only a registration asks for these.
      nickname: '',
      avatar: '',
      invitacode: '',
      location: {} as { latitude?: number, longitude?: number },
    },
    region: { ...mainland } as Region,
    /** what the latest look at the user name found */
    isMobile: false,
    isemail: false,
    /** A mobile number can register. */
    regMobile: false,
    /** where the member goes afterwards */
    redirecturl: 'home',
    /** referrer */
    fromuid: core.agentid,
    gid: 0,
    /** the picture at the top: the site's logo, or that of the member whose name was typed */
    avatar: core.system.logo,
    /** The password field takes the focus when this changes to its name. */
    inputfocus: '' as '' | 'password',
    /** One submit at a time, whichever panel sends it. */
    dosubmiting: false,
    /** One modal at most is open; empty for none. */
    modalName: '' as '' | 'resetPassword' | 'bindMobile' | 'bindAccount' | 'bindAccountExist',
    /** Shows `devContent` at the foot; ten taps on the heading of the other ways to sign in turn it on. */
    devMode: false,
    devContent: '',
    /** the reason that the permission explanation shows */
    authText: '',
  })
}

export type SignInState = ReturnType<typeof createSignInState>
