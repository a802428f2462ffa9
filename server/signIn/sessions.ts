import { createHash, randomBytes } from 'node:crypto'
import { and, lt, ne } from 'drizzle-orm'
import type { SessionUser } from '../../src/core/session.dto'
import { staticUrl } from '../base/addresses'
import type { Data } from '../base/database'
import { DAY, now } from '../base/dates'
import { hangUpOldCalls } from '../chat/calls'
import type { Member } from '../data/members'
import { activeMember, findMember } from '../data/members'
import { addSampleFriends } from '../data/samples/sociableMembers'
import type { Session } from '../data/sessions'
import { sessions } from '../data/sessions'
import { Refusal } from '../routing'

interface Credentials {
  token: string
  sessionId: string
}

/** seconds that an ended session is stored, so that its phone can still show why it ended */
const ENDED_LIFETIME = 30 * DAY

const hashSecret = (secret: string) => createHash('sha256').update(secret).digest('hex')

/** The phone's credential on the socket, so that the token itself is never sent there. */
const signatureOf = (token: string) => hashSecret(`socket ${token}`)

/**
 * Starts a session for a member whose identity is verified. Throws when the account is banned or about to be closed.
 */
export function signIn(data: Data, member: Member): SessionUser {
  if (member.banned)
    throw new Refusal('您的账号因违反社区规范已被封禁，如有疑问请联系客服', { error_code: 'ACCOUNT_STATUS_BAN', kefu_url: staticUrl('service.html') })
  if (member.cancellation)
    throw new Refusal('您的注销申请正在审核中，暂时无法登录')
  return startSession(data, member)
}

/** A member has only one session, so this ends the previous one. */
export function startSession(data: Data, member: Member): SessionUser {
  return data.transaction(() => {
    addSampleFriends(data, member)
    endSessions(data, member.uid, '您的账号已在其它设备登录，请重新登录')
    // The new phone loads everything anyway.
    data.outbox.clear(member.uid)
    const credentials = { token: randomBytes(24).toString('hex'), sessionId: randomBytes(16).toString('hex') }
    data.add(sessions, {
      uid: member.uid,
      token: hashSecret(credentials.token),
      id: hashSecret(credentials.sessionId),
      signature: hashSecret(signatureOf(credentials.token)),
      addtime: now(),
    })
    return sessionUser(member, credentials)
  })
}

export function endSessions(data: Data, uid: number, reason: string) {
  leaveCalls(data, uid)
  const running = data.rows(sessions, { uid, ended: '' })
  running.forEach(session => data.outbox.endSession(session.token, { type: 'force_offline' }))
  data.change(sessions, { uid, ended: '' }, { ended: reason })
  data.db.delete(sessions).where(and(ne(sessions.ended, ''), lt(sessions.addtime, Date.now() / 1000 - ENDED_LIFETIME))).run()
}

/** Without a session the phone can't end its call itself. */
function leaveCalls(data: Data, uid: number) {
  const member = findMember(data, uid)
  if (member)
    hangUpOldCalls(data, member)
}

/** For a member who signs out on the phone. */
export function signOut(data: Data, { uid }: Member) {
  const session = data.find(sessions, { uid, ended: '' })
  if (!session)
    return
  leaveCalls(data, uid)
  data.remove(sessions, { token: session.token })
  data.outbox.endSession(session.token)
  data.outbox.clear(uid)
}

export function findSession(data: Data, { token, sessionId }: Credentials): Session | undefined {
  const session = data.find(sessions, { token: hashSecret(token) })
  return session?.id === hashSecret(sessionId) ? session : undefined
}

/** For pages and services outside the app, which only get the token. */
export const memberOfToken = (data: Data, token: string) => memberOf(data, data.find(sessions, { token: hashSecret(token), ended: '' }))

export const sessionOfSignature = (data: Data, signature: string) => data.find(sessions, { signature: hashSecret(signature), ended: '' })

/** Notifications go to the member who signed in on the phone last. */
export function registerPhone(data: Data, uid: number, clientid: string) {
  data.change(sessions, { clientid }, { clientid: '' })
  data.change(sessions, { uid, ended: '' }, { clientid })
}

export const memberOf = (data: Data, session?: Session) => session && !session.ended ? activeMember(data, session.uid) : undefined

/** The member's data and credentials for the member's own phone. */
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
