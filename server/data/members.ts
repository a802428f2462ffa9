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
  /** what peers know instead of the socket signature */
  alias: string
  banned: boolean
  settings: MemberSettings
  /** seconds spent, by activity */
  activity: Record<string, number>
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

export const defaultSettings: Readonly<MemberSettings> = {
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
] as const

const friendsFromTheStart = [1, 2, 3, 4]

export function sampleMembers(): Member[] {
  const password = hashPassword('orvane123')
  return people.map(([nickname, userid, gender, bio], index) => ({
    uid: index + 1,
    mobile: `1380000000${index + 1}`,
    regcode: '86',
    userid,
    password,
    nickname,
    avatar: staticUrl(`avatars/${index + 1}.svg`),
    gender,
    groupid: 1,
    msn: '',
    wechat_qrcode: '',
    bio,
    alias: randomUUID(),
    banned: nickname === '一夜暴富',
    settings: { ...defaultSettings },
    activity: {},
  }))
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
