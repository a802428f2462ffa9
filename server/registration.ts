/*
 * Checks what a new member enters and creates the account. The checking functions either return a
 * cleaned value or throw a Refusal with a message for the user, and they store nothing, so a
 * caller can run them all before register adds the member.
 */
import type { Data } from './data'
import type { Member, Profile } from './data/members'
import type { OrvaneServer } from './app'
import { attachmentUrl } from './addresses'
import { findMember, newMember } from './data/members'
import { isRegion } from './regions'
import { isFields, Refusal, text, whole } from './routing'
import { isUploadedPicture } from './uploads'

const SHORTEST_PASSWORD = 6
const LONGEST_NICKNAME = 20
const INVITATION_POINTS = 10

export function checkedPassword(password: unknown): string {
  if (typeof password !== 'string' || password.length < SHORTEST_PASSWORD)
    throw new Refusal(`登录密码至少${SHORTEST_PASSWORD}位`)
  return password
}

export function checkedNickname(nickname: unknown): string {
  const name = text(nickname)
  if (!name || name.length > LONGEST_NICKNAME)
    throw new Refusal(name ? `昵称最多${LONGEST_NICKNAME}个字` : '请设置一个昵称')
  return name
}

/**
 * Returns a fragment to merge into a member. Without a path it is empty, so merging it leaves the
 * avatar as it was.
 */
export function checkedAvatar({ uploads }: OrvaneServer, path: unknown): Partial<Member> {
  if (!text(path))
    return {}
  if (!isUploadedPicture(uploads, text(path)))
    throw new Refusal('头像无效，请重新选择')
  return { avatar: attachmentUrl(text(path)) }
}

export function checkedProfile(fields: unknown): Profile {
  const given = isFields(fields) ? fields : {}
  const [birthyear, birthmonth, birthday] = [whole(given.birthyear), whole(given.birthmonth), whole(given.birthday)]
  // Date.UTC rolls impossible dates over instead of failing: 31 April becomes 1 May, whose month
  // no longer matches the given one.
  const date = new Date(Date.UTC(birthyear, birthmonth - 1, birthday))
  // A year of 0 skips the check, so the birthday can be left out. The lower limit looks at the
  // number as given, because Date.UTC reads a year such as 50 as 1950.
  if (birthyear && (date.getUTCMonth() !== birthmonth - 1 || birthyear < 1900 || date.getTime() > Date.now()))
    throw new Refusal('生日无效，请重新选择')
  const [resideprovince, residecity, residedist] = [text(given.resideprovince), text(given.residecity), text(given.residedist)]
  if (!isRegion(resideprovince, residecity, residedist))
    throw new Refusal('所在地无效，请重新选择')
  return { birthyear, birthmonth, birthday, resideprovince, residecity, residedist }
}

/** Who invited a new member. A code that names nobody keeps nobody out. */
export function findInviter(data: Data, fromuid: unknown): Member | undefined {
  const inviter = findMember(data, whole(fromuid))
  return inviter?.banned ? undefined : inviter
}

/**
 * The account number is built from the new uid, so it is as unique as the uid. An inviter is
 * stored as 0 when there is none, and otherwise gets 10 points once the member has been added.
 */
export function register(data: Data, given: Omit<Parameters<typeof newMember>[0], 'uid' | 'userid'>, inviter?: Member): Member {
  const uid = data.nextId()
  const member = newMember({ ...given, uid, userid: `orvane${uid}`, inviter: inviter?.uid ?? 0 })
  data.members.push(member)
  if (inviter)
    inviter.credit1 += INVITATION_POINTS
  return member
}
