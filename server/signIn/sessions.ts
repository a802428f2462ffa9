import type { SessionUser } from '../../src/core/session.dto'
import type { Data } from '../base/database'
import type { Member } from '../data/members'
import type { Session } from '../data/sessions'
import { createHash, randomBytes } from 'node:crypto'
import { and, lt, ne } from 'drizzle-orm'
import { staticUrl } from '../base/addresses'
import { now } from '../base/dates'
import { hangUpOldCalls } from '../chat/calls'
import { addFriendsOfSociable } from '../data/samples/sociableMembers'
import { activeMember, findMember } from '../data/members'
import { sessions } from '../data/sessions'
import { Refusal } from '../routing'

interface Credentials {
  token: string
  sessionId: string
}

/** seconds that a phone may be away and still learn why its session ended */
const KEPT_ENDED = 30 * 86_400

const digest = (secret: string) => createHash('sha256').update(secret).digest('hex')

/** What the phone proves itself with on the socket; the token itself never travels there. */
const signatureOf = (token: string) => digest(`socket ${token}`)

/** For whoever has proved to be this member. */
export function signIn(data: Data, member: Member): SessionUser {
  if (member.banned)
    throw new Refusal('您的账号因违反社区规范已被封禁，如有疑问请联系客服', { error_code: 'ACCOUNT_STATUS_BAN', kefu_url: staticUrl('service.html') })
  if (member.cancellation)
    throw new Refusal('您的注销申请正在审核中，暂时无法登录')
  return startSession(data, member)
}

/** A member has one session: the one before it ends. */
export function startSession(data: Data, member: Member): SessionUser {
  return data.transaction(() => {
    addFriendsOfSociable(data, member)
    endSessions(data, member.uid, '您的账号已在其它设备登录，请重新登录')
    // The new phone reads everything afresh.
    data.outbox.forget(member.uid)
    const credentials = { token: randomBytes(24).toString('hex'), sessionId: randomBytes(16).toString('hex') }
    data.add(sessions, {
      uid: member.uid,
      token: digest(credentials.token),
      id: digest(credentials.sessionId),
      signature: digest(signatureOf(credentials.token)),
      addtime: now(),
    })
    return sessionUser(member, credentials)
  })
}

export function endSessions(data: Data, uid: number, reason: string) {
  hangUp(data, uid)
  const running = data.rows(sessions, { uid, ended: '' })
  running.forEach(session => data.outbox.endSession(session.token, { type: 'force_offline' }))
  data.change(sessions, { uid, ended: '' }, { ended: reason })
  data.db.delete(sessions).where(and(ne(sessions.ended, ''), lt(sessions.addtime, Date.now() / 1000 - KEPT_ENDED))).run()
}

/** A phone without a session can't say that its call is over. */
function hangUp(data: Data, uid: number) {
  const member = findMember(data, uid)
  if (member)
    hangUpOldCalls(data, member)
}

/** The member signed out on the phone itself. */
export function dropSession(data: Data, { uid }: Member) {
  const session = data.find(sessions, { uid, ended: '' })
  if (!session)
    return
  hangUp(data, uid)
  data.remove(sessions, { token: session.token })
  data.outbox.endSession(session.token)
  data.outbox.forget(uid)
}

export function findSession(data: Data, { token, sessionId }: Credentials): Session | undefined {
  const session = data.find(sessions, { token: digest(token) })
  return session?.id === digest(sessionId) ? session : undefined
}

/** For pages and services outside the app, which get nothing but the token. */
export const memberOfToken = (data: Data, token: string) => memberOf(data, data.find(sessions, { token: digest(token), ended: '' }))

export const sessionOfSignature = (data: Data, signature: string) => data.find(sessions, { signature: digest(signature), ended: '' })

/** A phone belongs to who signed in on it last. */
export function registerPhone(data: Data, uid: number, clientid: string) {
  data.change(sessions, { clientid }, { clientid: '' })
  data.change(sessions, { uid, ended: '' }, { clientid })
}

export const memberOf = (data: Data, session?: Session) => session && !session.ended ? activeMember(data, session.uid) : undefined

/** The member as the own phone knows it. */
export function sessionUser(member: Member, { token, sessionId }: Credentials): SessionUser {
  return {
    uid: member.uid,
    groupid: member.groupid,
    nickname: member.nickname,
    avatar: member.avatar,
    token,
    usersign: signatureOf(token),
    usersid: `orvane${member.uid}`,
    session_id: sessionId,
    msn: member.msn,
    wechat_qrcode: member.wechat_qrcode,
  }
}
