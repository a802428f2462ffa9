import type { UserSettings } from '../../src/core/state'
import type { Data } from '../data'
import { randomUUID } from 'node:crypto'
import { staticUrl } from '../addresses'
import { hashPassword } from '../passwords'

export interface Member {
  uid: number
  mobile: string
  /** calling code of the mobile number */
  regcode: string
  /** the account number that members show each other; also a name to sign in with */
  userid: string
  password: string
  nickname: string
  avatar: string
  /** 0 not given, 1 male, 2 female */
  gender: number
  groupid: number
  msn: string
  wechat_qrcode: string
  bio: string
  email: string
  /** the circle that the member belongs to, 0 for none */
  crowd: number
  /** what peers know instead of the socket signature */
  alias: string
  banned: boolean
  settings: MemberSettings
  /** seconds spent, by activity */
  activity: Record<string, number>
  profile: Profile
  /** uid of who invited the member, 0 for nobody */
  inviter: number
  /** points: the account "credit1" */
  credit1: number
  accounts: ProviderAccount[]
  /** why the member wants to leave; nobody signs in while an administrator decides */
  cancellation?: string
}

/** What members tell about themselves; what they don't is empty or 0. */
export interface Profile {
  birthyear: number
  birthmonth: number
  birthday: number
  resideprovince: string
  residecity: string
  residedist: string
}

/** An account elsewhere that is bound to the member. */
export interface ProviderAccount {
  /** "weixin", "qq" or "sinaweibo" for signing in, "wxapp" for the mini program, "account" for the public account */
  provider: string
  openId: string
  nickname: string
  avatar: string
}

export interface MemberSettings extends UserSettings {
  albumbgurl?: string
}

/** One member's side of a friendship: the other side has a record of its own. */
export interface Friendship {
  id: number
  uid: number
  fuid: number
  /** the member's own name for the friend */
  remark: string
  blocked: boolean
}

const defaultSettings: Readonly<MemberSettings> = {
  remind_voice: 1,
  remind_vibrate: 1,
  post_center: 0,
  talk_private: 1,
  validation_apply: 0,
  allow_search: 1,
  album_open: 1,
  language: 'zh',
  recommend: true,
  teenager: 0,
  auto_join_group: 0,
  text_size: null,
}

const people = [
  ['林晓雨', 'linxiaoyu', 2, '周末去山里看云'],
  ['陈默', 'chenmo88', 1, '少说话，多做事'],
  ['Amy 周', 'amyzhou', 2, '咖啡、猫和纪录片'],
  ['北岛的鱼', 'beidaoyu', 1, '在海边长大'],
  ['小满', 'xiaoman520', 2, '小得盈满'],
  ['老胡修车', 'laohuxiuche', 1, '修了二十年车，童叟无欺'],
  ['Momo', 'momo_7', 0, ''],
  ['一夜暴富', 'baofu666', 1, '点我领取'],
  ['初来乍到', 'newcomer9', 0, ''],
] as const

const friendsFromTheStart = [1, 2, 3, 4]

/** One whose mobile number is still missing: the app asks for it before anything else. */
const withoutMobile = 9

type Given = Pick<Member, 'uid' | 'userid' | 'password' | 'nickname'> & Partial<Member>

export function newMember(given: Given): Member {
  return {
    mobile: '',
    regcode: '86',
    avatar: staticUrl('avatars/default.svg'),
    gender: 0,
    groupid: 1,
    msn: '',
    wechat_qrcode: '',
    bio: '',
    email: '',
    crowd: 0,
    alias: randomUUID(),
    banned: false,
    settings: { ...defaultSettings },
    activity: {},
    profile: { birthyear: 0, birthmonth: 0, birthday: 0, resideprovince: '', residecity: '', residedist: '' },
    inviter: 0,
    credit1: 0,
    accounts: [],
    ...given,
  }
}

export function sampleMembers(): Member[] {
  const password = hashPassword('orvane123')
  return people.map(([nickname, userid, gender, bio], index) => {
    const uid = index + 1
    const mobile = uid === withoutMobile ? '' : `1380000000${uid}`
    const avatar = staticUrl(`avatars/${uid}.svg`)
    const fan = uid === 1 && { accounts: [{ provider: 'account', openId: 'fan-1', nickname, avatar }] }
    return newMember({ uid, userid, password, nickname, mobile, avatar, gender, bio, banned: nickname === '一夜暴富', ...fan })
  })
}

export function sampleFriendships(): Friendship[] {
  const pairs = friendsFromTheStart.flatMap(uid => friendsFromTheStart.filter(fuid => fuid !== uid).map(fuid => ({ uid, fuid })))
  return pairs.map((pair, index) => ({ id: index + 1, ...pair, remark: '', blocked: false }))
}

export const findMember = (data: Data, uid: number) => data.members.find(member => member.uid === uid)

export function findFriendship(data: Data, uid: number, fuid: number) {
  return data.friendships.find(friendship => friendship.uid === uid && friendship.fuid === fuid)
}

export const hasBlocked = (data: Data, uid: number, other: number) => findFriendship(data, uid, other)?.blocked ?? false
