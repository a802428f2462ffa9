/*
 * Tells a starting app how to look and behave and whom it serves. The route first settles the
 * caller, either from the running session or by redeeming a handed-over token, and falls back to a
 * shared visitor record. It then joins the site's settings, the tabs and the fixed colours into
 * one reply. Settling the caller can itself open a session, so this request isn't a pure read.
 */
import type { AppConfigReply, StyleConfig, SystemConfig } from '../../src/core/configuration.dto'
import type { SessionUser } from '../../src/core/session.dto'
import { STORED_ORIGIN, originOf, staticUrl } from '../base/addresses'
import { findMember, memberSettingsOf } from '../data/members'
import { siteOf } from '../data/site'
import type { Call, Routes } from '../routing'
import { text } from '../routing'
import { sessionUser, signIn } from '../signIn/sessions'
import { SignInTokens } from '../signIn/signInTokens'
import { documents } from '../site/documents'
import { tabsOf } from '../site/tabs'

const style: StyleConfig = {
  navbg: 'bg-white',
  footbg: 'bg-white',
  actcolor: 'limegreen',
  link: '#0081ff',
  chatbg: '#95ec69',
  active: '#05c160',
  textSize: 'md',
}

/**
 * Stands for a caller without a session. Its uid of 0 is falsy, and the route relies on that to
 * leave out the member's settings.
 */
const visitor: SessionUser = { uid: 0, groupid: 0, avatar: staticUrl('logo.svg'), token: '' }

function system({ data, request }: Call): SystemConfig {
  const { releasedate, closesystem, closetext, welcome } = siteOf(data)
  // The socket address follows the origin of the request: only the leading "http" is replaced, so
  // https becomes wss and http becomes ws.
  return {
    name: 'Orvane',
    logo: staticUrl('logo.svg'),
    iosProductPaymentDisabled: false,
    siteroot: STORED_ORIGIN,
    // The address carries no credentials: the first frame on the socket identifies the member.
    socket: { type: 'local', server: `${originOf(request).replace(/^http/, 'ws')}/socket` },
    splash: '',
    splashTimeout: 0,
    client: { upgrade: false, version: '1.3.22', upgradeurl: '' },
    ...documents,
    defaultimg: staticUrl('avatars/default.svg'),
    outershare: true,
    releasedate,
    groupswitch: true,
    creditswitch: true,
    runshow: {
      type: welcome,
      data: [1, 2, 3].map(number => staticUrl(`welcome/${number}.svg`)),
      tabbar: tabsOf(data),
      button: { text: '立即体验', url: 'auth/index', style: 'round bg-limegreen' },
    },
    auditmode: { status: false },
    closesystem,
    closetext,
  }
}

/** The member of the session, or the one whose single-use token an app was started with. */
function caller({ member, params, data, use, request }: Call): SessionUser {
  if (member) {
    // A member with a session gets the credentials from their own headers back, so no second
    // session is opened for them.
    const credentials = { token: request.headers.get('x-auth-token') ?? '', sessionId: request.headers.get('x-session-id') ?? '' }
    return sessionUser(member, credentials)
  }
  // A state that redeems to nothing is looked up as uid 0. If no member is found, the caller stays
  // a visitor and nobody is signed in.
  const handedOver = findMember(data, use(SignInTokens).redeem(text(params.state)) ?? 0)
  return handedOver ? signIn(data, handedOver) : visitor
}

export const routes: Routes = {
  appconfig(call): AppConfigReply {
    const member = caller(call)
    // For a visitor the spread receives the number 0, which adds no properties, so userset is
    // absent rather than empty.
    return { system: system(call), style, member, ...member.uid && { userset: memberSettingsOf(call.data, member.uid) } }
  },
}
