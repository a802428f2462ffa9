import { reactive } from 'vue'
import { core } from '@/core'
import { mainland, type Region } from '@/utils/signIn/callingCodes'
import type { SignInConfig } from './auth.dto'
import { defaultConfig } from './signInConfig'

/** The state that the parts of the sign-in page share. */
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
      /** id of this phone for the push service */
      clientid: '',
      // only for a registration
      nickname: '',
      avatar: '',
      invitacode: '',
      location: {} as { latitude?: number, longitude?: number },
    },
    region: { ...mainland } as Region,
    /** kind of the current user name */
    isMobile: false,
    isemail: false,
    /** mobile numbers can be registered */
    regMobile: false,
    /** the page to open after signing in */
    redirecturl: 'home',
    /** uid of the referrer */
    fromuid: core.agentid,
    gid: 0,
    /** the picture at the top: the site's logo, or the avatar of the member whose name was entered */
    avatar: core.system.logo,
    /** Setting this to the name of a field focuses the field. */
    inputfocus: '' as '' | 'password',
    /** a submit is running; there is only one at a time */
    dosubmiting: false,
    /** the open modal; empty for none */
    modalName: '' as '' | 'resetPassword' | 'bindMobile' | 'bindAccount' | 'bindAccountExist',
    /** Shows `devContent` at the bottom of the page. Ten taps on the heading above the other providers turn it on. */
    devMode: false,
    devContent: '',
    /** the reason for a permission that `authorizing` shows */
    authText: '',
  })
}

export type SignInState = ReturnType<typeof createSignInState>
