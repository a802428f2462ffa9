/*
 * Checks what a new member has entered and creates the member. The `checked…` functions turn
 * untyped input into values ready to store, or throw a `Refusal` with a text for the form.
 * `register` does no such checks itself, so callers run them first. It then adds the member,
 * derives the account name from the new uid and credits the inviter.
 */
import { attachmentUrl } from '../base/addresses'
import type { Data } from '../base/database'
import { now } from '../base/dates'
import type { Member } from '../data/members'
import { activeMember, changeMember, members } from '../data/members'
import { move } from '../money/ledger'
import type { Call } from '../routing'
import { isRecord, Refusal, text, whole } from '../routing'
import { isRegion } from '../site/regions'
import { ownPicture } from '../site/uploads'

const MIN_PASSWORD_LENGTH = 6
const MAX_NICKNAME_LENGTH = 20
const INVITATION_POINTS = 1000

/** Missing parts of birthday and residence are 0 or empty. */
type Birthday = Pick<Member, 'birthyear' | 'birthmonth' | 'birthday'>
type Profile = Birthday & Pick<Member, 'resideprovince' | 'residecity' | 'residedist'>

/**
 * Takes strings only and returns them unchanged. '12345' is refused for its length, and the number
 * 123456 for its type.
 */
export function checkedPassword(password: unknown): string {
  if (typeof password !== 'string' || password.length < MIN_PASSWORD_LENGTH)
    throw new Refusal(`登录密码至少${MIN_PASSWORD_LENGTH}位`)
  return password
}

export function checkedNickname(nickname: unknown): string {
  const name = text(nickname)
  // One check covers two cases, and the text depends on whether there is a name at all. 20
  // characters pass, 21 don't.
  if (!name || name.length > MAX_NICKNAME_LENGTH)
    throw new Refusal(name ? `昵称最多${MAX_NICKNAME_LENGTH}个字` : '请设置一个昵称')
  return name
}

/**
 * Without a picture the result is an empty object, so spreading it into a new member sets no
 * `avatar` at all.
 */
export function checkedAvatar(call: Call, picture: unknown): Partial<Member> {
  return text(picture) ? { avatar: attachmentUrl(ownPicture(call, picture)) } : {}
}

export function checkedBirthday(given: Record<string, unknown>): Birthday {
  const [birthyear, birthmonth, birthday] = [whole(given.birthyear), whole(given.birthmonth), whole(given.birthday)]
  // `Date.UTC` carries impossible dates over instead of failing: 30 February 1990 becomes 2 March,
  // and the different month gives it away. UTC on both sides keeps the server's time zone out of
  // the comparison.
  const date = new Date(Date.UTC(birthyear, birthmonth - 1, birthday))
  if (birthyear && (date.getUTCMonth() !== birthmonth - 1 || birthyear < 1900 || date.getTime() > Date.now()))
    throw new Refusal('生日无效，请重新选择')
  return { birthyear, birthmonth, birthday }
}

export function checkedProfile(fields: unknown): Profile {
  // A missing profile counts as an empty one, which passes, since residence and birthday are
  // optional.
  const given = isRecord(fields) ? fields : {}
  const [resideprovince, residecity, residedist] = [text(given.resideprovince), text(given.residecity), text(given.residedist)]
  if (!isRegion(resideprovince, residecity, residedist))
    throw new Refusal('所在地无效，请重新选择')
  return { ...checkedBirthday(given), resideprovince, residecity, residedist }
}

/** The inviter of a new member. An invalid uid is ignored, so that it doesn't prevent the registration. */
export const findInviter = (data: Data, fromuid: unknown): Member | undefined => activeMember(data, whole(fromuid))

/** The page of a step that the member has to complete first, if any. */
export const pendingStep = (member: Member) => member.mobile ? undefined : 'bind/mobile'

export function register(data: Data, given: typeof members.$inferInsert, inviter?: Member): Member {
  // The row has to exist first, because the account name contains its uid: uid 1001 gets
  // `orvane1001`.
  const member = data.add(members, { ...given, inviter: inviter?.uid ?? 0, regtime: now() })
  const userid = `orvane${member.uid}`
  changeMember(data, member, { userid })
  if (inviter)
    move(data, { account: 'credit1', to: inviter.uid, cents: INVITATION_POINTS, remark: '邀请新用户注册获得', about: member.uid })
  // `member` was read before the account name was set, so the name is added to the result here.
  return { ...member, userid }
}
