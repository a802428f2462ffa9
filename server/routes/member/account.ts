import type { AccountProfile } from '../../../src/page-member/account/account.dto'
import type { Member } from '../../data/members'
import type { Call, Routes } from '../../routing'
import { and, eq, ne, sql } from 'drizzle-orm'
import { attachmentUrl } from '../../base/addresses'
import { memberQrCodeUrl } from '../../base/qrCodes'
import { networkCircles } from '../../data/networkCircles'
import { changeMember, findMember, members } from '../../data/members'
import { recordProfileChange } from '../../members/contacts'
import { groupOf } from '../../members/memberGroups'
import { checkedAvatar, checkedNickname } from '../../members/registration'
import { Refusal, signedIn, success, text, whole } from '../../routing'
import { maskedMobile } from '../../signIn/mobileNumbers'
import { isRegion } from '../../site/regions'
import { ownPicture } from '../../site/uploads'

const LONGEST_BIO = 300
const LONGEST_EMAIL = 100
const LONGEST_MSN = 40

function accountPage({ data }: Call, member: Member): AccountProfile {
  const { uid, nickname, userid, avatar, gender, email, bio, crowd } = member
  const { birthyear, birthmonth, birthday, resideprovince, residecity, residedist } = member
  const inviter = findMember(data, member.inviter)
  return {
    title: '个人信息',
    userinfo: {
      uid,
      nickname,
      userid,
      avatar,
      group: { title: groupOf(member).title },
      mobile: maskedMobile(member.mobile),
      gender,
      email,
      bio,
      resideprovince,
      residecity,
      residedist,
    },
    qrcode: memberQrCodeUrl(uid),
    userid: 'Orvane号',
    cutenumber: 'member/cutenumber',
    profiles: [
      ...birthyear ? [{ title: '生日', value: `${birthyear}年${birthmonth}月${birthday}日`, url: '', extra: '' }] : [],
      ...inviter ? [{ title: '邀请人', value: inviter.nickname, url: '', extra: '' }] : [],
    ],
    verifycode: true,
    creditswitch: true,
    crowd_category_id: crowd,
    crowd_category_name: networkCircles.find(({ id }) => id === crowd)?.name ?? '',
    crowd_categories: networkCircles.map(({ id, name }) => ({ id, name })),
  }
}

/** An account number is also a name to sign in with, so nobody may take one that is or will be another's. */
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
  if (email.length > LONGEST_EMAIL || !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email))
    throw new Refusal('邮箱号格式不正确')
  return email
}

function checkedBio(value: unknown): string {
  const bio = text(value)
  if (bio.length > LONGEST_BIO)
    throw new Refusal(`个性签名最多${LONGEST_BIO}个字`)
  return bio
}

function checkedChoice(value: unknown, choices: number[]): number {
  const choice = whole(value)
  if (!choices.includes(choice))
    throw new Refusal('选项无效，请重新选择')
  return choice
}

const levels = ['resideprovince', 'residecity', 'residedist'] as const

/** Who moves to another province or city doesn't live in the old district any more. */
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

/** What members change themselves. A mobile number needs a code and has a page of its own. */
const fields: Record<string, (value: unknown, member: Member, call: Call) => Partial<Member>> = {
  nickname: value => ({ nickname: checkedNickname(value) }),
  avatar: (value, _, call) => checkedAvatar(call, value),
  userid: (value, member, call) => ({ userid: checkedUserid(value, call, member) }),
  email: value => ({ email: checkedEmail(value) }),
  msn: value => ({ msn: text(value).slice(0, LONGEST_MSN) }),
  // The id and its picture come together, and the picture may be the one that was there.
  wechat_qrcode: (value, member, call) => ({ wechat_qrcode: value === member.wechat_qrcode ? member.wechat_qrcode : attachmentUrl(ownPicture(call, value)) }),
  bio: value => ({ bio: checkedBio(value) }),
  gender: value => ({ gender: checkedChoice(value, [0, 1, 2]) }),
  crowd_category_id: value => ({ crowd: checkedChoice(value, networkCircles.map(({ id }) => id)) }),
  ...Object.fromEntries(levels.map(level => [level, (value: unknown, member: Member) => moved(member, level, value)])),
}

export const routes: Routes = {
  'member/account'(call) {
    const member = signedIn(call)
    if (call.method === 'GET')
      return accountPage(call, member)

    const key = text(call.params.setkey)
    const change = Object.hasOwn(fields, key) ? fields[key] : undefined
    if (!change)
      throw new Refusal('该信息不能在此修改')
    if (!text(call.params.setvalue))
      throw new Refusal('内容不能为空')
    changeMember(call.data, member, change(call.params.setvalue, member, call))
    if (key === 'nickname' || key === 'avatar')
      recordProfileChange(call.data, member.uid)
    return success('保存成功')
  },
}
