import type { AppConfigReply, NavRow, StyleConfig, SystemConfig } from '../../src/core/state'
import type { Call, Routes } from '../routing'
import { HERE, originOf, staticUrl } from '../addresses'
import { sessionUser } from '../sessions'

/** What a member's home page has. */
export const tabs: NavRow[] = [
  { key: 'dialogs', name: '消息', icon: 'cuIcon-message', url: '' },
]

/** Below the welcome pictures; both ask a visitor to sign in. */
const visitorTabs: NavRow[] = [
  ...tabs,
  { key: 'mine', name: '我的', icon: 'cuIcon-my', url: '' },
]

/** Behind the plus button of the home page. */
const menu: NavRow[] = [
  { key: 'setting', name: '设置', icon: 'cuIcon-settings', url: 'member/setting' },
]

const style: StyleConfig = {
  navbg: 'bg-white',
  footbg: 'bg-white',
  actcolor: 'limegreen',
  link: '#0081ff',
  chatbg: '#95ec69',
  active: '#05c160',
  textSize: 'md',
}

/** The addresses that members read before they agree. */
export const documents = {
  agreement: staticUrl('agreement.html'),
  privacy: staticUrl('privacy.html'),
}

function system({ data, request }: Call): SystemConfig {
  return {
    name: 'Orvane',
    logo: staticUrl('logo.svg'),
    iosProductPaymentDisabled: false,
    siteroot: HERE,
    // Who is on the socket shows in its first frame: the member's signature, which ends with the session.
    socket: { type: 'local', server: `${originOf(request).replace(/^http/, 'ws')}/socket` },
    splash: '',
    splashTimeout: 0,
    client: { upgrade: false, version: '1.3.22', upgradeurl: '' },
    ...documents,
    defaultimg: staticUrl('avatars/default.svg'),
    outershare: true,
    releasedate: data.site.releasedate,
    groupswitch: true,
    creditswitch: true,
    runshow: {
      type: 'splash',
      data: [1, 2, 3].map(number => staticUrl(`welcome/${number}.svg`)),
      tabbar: visitorTabs,
      button: { text: '立即体验', url: 'auth/index', style: 'round bg-limegreen' },
    },
    auditmode: { status: false },
    closesystem: data.site.closesystem,
    closetext: data.site.closetext,
  }
}

function appconfig(call: Call): AppConfigReply {
  const { member, request } = call
  if (!member)
    return { system: system(call), style, member: { uid: 0, groupid: 0, avatar: staticUrl('logo.svg'), token: '' } }
  const credentials = { token: request.headers.get('x-auth-token') ?? '', sessionId: request.headers.get('x-session-id') ?? '' }
  return { system: system(call), style, member: sessionUser(member, credentials), userset: member.settings }
}

export const siteRoutes: Routes = {
  appconfig,

  navigation: ({ data }) => ({ more: [], popup: menu, dialog: [], releasedate: data.site.releasedate }),

  advs: ({ data }) => ({ maintop: [], splash: [], discovery: [], dialog: [], releasedate: data.site.releasedate }),
}
