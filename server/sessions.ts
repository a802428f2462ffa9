import type { SessionUser } from '../src/core/state'
import type { Data } from './data'
import type { Member } from './data/members'
import { createHash, randomBytes } from 'node:crypto'
import { staticUrl } from './addresses'
import { findMember } from './data/members'
import { Refusal } from './routing'

/** Holds digests only: nobody who reads the stored data can sign in with it. */
export interface Session {
  uid: number
  token: string
  id: string
  signature: string
  /** the phone's address at the push service */
  clientid?: string
  /** why it no longer counts; told to the phone that still uses it */
  ended?: string
}

interface Credentials {
  token: string
  sessionId: string
}

const KEPT_ENDED_SESSIONS = 500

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
  endSessions(data, member.uid, '您的账号已在其它设备登录，请重新登录')
  // The new phone reads everything afresh.
  data.outbox.forget(member.uid)
  const credentials = { token: randomBytes(24).toString('hex'), sessionId: randomBytes(16).toString('hex') }
  data.sessions.push({
    uid: member.uid,
    token: digest(credentials.token),
    id: digest(credentials.sessionId),
    signature: digest(signatureOf(credentials.token)),
  })
  return sessionUser(member, credentials)
}

export function endSessions(data: Data, uid: number, reason: string) {
  for (const session of data.sessions.filter(session => session.uid === uid && !session.ended)) {
    session.ended = reason
    data.outbox.endSession(session.token, { type: 'force_offline' })
  }
  const ended = data.sessions.filter(session => session.ended)
  const outdated = new Set(ended.slice(0, -KEPT_ENDED_SESSIONS))
  data.sessions = data.sessions.filter(session => !outdated.has(session))
}

/** The member signed out on the phone itself. */
export function dropSession(data: Data, member: Member) {
  const session = data.sessions.find(session => session.uid === member.uid && !session.ended)
  if (!session)
    return
  data.sessions = data.sessions.filter(other => other !== session)
  data.outbox.endSession(session.token)
  data.outbox.forget(member.uid)
}

export function findSession(data: Data, { token, sessionId }: Credentials): Session | undefined {
  const wanted = digest(token)
  const session = data.sessions.find(session => session.token === wanted)
  return session?.id === digest(sessionId) ? session : undefined
}

export function sessionOfSignature(data: Data, signature: string): Session | undefined {
  const wanted = digest(signature)
  return data.sessions.find(session => session.signature === wanted && !session.ended)
}

/** A phone belongs to who signed in on it last. */
export function registerPhone(data: Data, uid: number, clientid: string) {
  for (const session of data.sessions) {
    if (session.clientid === clientid)
      delete session.clientid
    if (session.uid === uid && !session.ended)
      session.clientid = clientid
  }
}

export const memberOf = (data: Data, session?: Session) => session && !session.ended ? findMember(data, session.uid) : undefined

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
