import { and, eq, ne, sql } from 'drizzle-orm'
import { attachmentUrl } from '../base/addresses'
import type { Member } from '../data/members'
import { members } from '../data/members'
import { networkCircles } from '../data/networkCircles'
import type { Call } from '../routing'
import { Refusal, text, whole } from '../routing'
import { isRegion } from '../site/regions'
import { ownPicture } from '../site/uploads'
import { checkedAvatar, checkedNickname } from './registration'

const MAX_BIO_LENGTH = 300
const MAX_EMAIL_LENGTH = 100
const MAX_MSN_LENGTH = 40

/** Members sign in with the account number too, so it has to be unique, also among the "orvane…" numbers that new members get. */
function checkedUserid(value: unknown, { data }: Call, member: Member): string {
  const userid = text(value)
  if (!/^[a-z][\w-]{5,19}$/i.test(userid))
    throw new Refusal('账号须以字母开头，由6-20位字母、数字、下划线或减号组成')
  const isSame = and(ne(members.uid, member.uid), eq(sql`lower(${members.userid})`, userid.toLowerCase()))
  const isTaken = data.db.select({ uid: members.uid }).from(members).where(isSame).get() !== undefined
  const isReserved = /^orvane\d+$/i.test(userid) && userid !== `orvane${member.uid}`
  if (isTaken || isReserved)
    throw new Refusal('该账号已被使用，请换一个')
  return userid
}

function checkedEmail(value: unknown): string {
  const email = text(value)
  if (email.length > MAX_EMAIL_LENGTH || !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email))
    throw new Refusal('邮箱号格式不正确')
  return email
}

function checkedBio(value: unknown): string {
  const bio = text(value)
  if (bio.length > MAX_BIO_LENGTH)
    throw new Refusal(`个性签名最多${MAX_BIO_LENGTH}个字`)
  return bio
}

function checkedChoice(value: unknown, choices: number[]): number {
  const choice = whole(value)
  if (!choices.includes(choice))
    throw new Refusal('选项无效，请重新选择')
  return choice
}

const levels = ['resideprovince', 'residecity', 'residedist'] as const

/** A new province or city empties the levels below it. */
function moved(member: Member, level: typeof levels[number], value: unknown): Partial<Member> {
  const name = text(value)
  if (member[level] === name)
    return { [level]: name }
  const depth = levels.indexOf(level)
  const [resideprovince = '', residecity = '', residedist = ''] = [...levels.slice(0, depth).map(above => member[above]), name]
  if (!isRegion(resideprovince, residecity, residedist))
    throw new Refusal('所在地无效，请重新选择')
  return { resideprovince, residecity, residedist }
}

/** The fields that members can change here. The mobile number is not among them, since it needs a verification code. */
export const accountFields: Record<string, (value: unknown, member: Member, call: Call) => Partial<Member>> = {
  nickname: value => ({ nickname: checkedNickname(value) }),
  avatar: (value, _, call) => checkedAvatar(call, value),
  userid: (value, member, call) => ({ userid: checkedUserid(value, call, member) }),
  email: value => ({ email: checkedEmail(value) }),
  msn: value => ({ msn: text(value).slice(0, MAX_MSN_LENGTH) }),
  // The app sends the picture with every change of the WeChat id, also when it is still the old one.
  wechat_qrcode: (value, member, call) => ({ wechat_qrcode: value === member.wechat_qrcode ? member.wechat_qrcode : attachmentUrl(ownPicture(call, value)) }),
  bio: value => ({ bio: checkedBio(value) }),
  gender: value => ({ gender: checkedChoice(value, [0, 1, 2]) }),
  crowd_category_id: value => ({ crowd: checkedChoice(value, networkCircles.map(({ id }) => id)) }),
  ...Object.fromEntries(levels.map(level => [level, (value: unknown, member: Member) => moved(member, level, value)])),
}
