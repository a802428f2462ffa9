import { staticUrl } from '../../base/addresses'
import { now } from '../../base/dates'
import { hashPasswordSync } from '../../base/passwords'
import { memberQrCodeUrl } from '../../base/qrCodes'
import { seed } from '../../base/seed'
import { members, memberSettings, providerAccounts } from '../members'
import { DISTRIBUTOR } from './distributorSales'
import { neighbours } from './neighbours'
import { trainees } from './trainees'

const mainMembers = [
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

/**
 * Members with many friends, see sociableMembers.ts, and a member group that allows so many. Their mobile numbers end
 * with their uids.
 */
const sociableMembers = [[40, '方小圆', 'fangxiaoyuan'], [41, '许多朋友', 'xuduopengyou'], [42, '万事通阿珍', 'azhen42']] as const

/** The premium network asks these members for their circle. */
const WITHOUT_CIRCLE = [1, 3, 9]

/** The app asks this member for a mobile number first. */
const WITHOUT_MOBILE = 9

/** Members with a WeChat id and QR code. */
const wechatIds: Record<number, string> = { 2: 'chenmo-wx', 5: 'xiaoman-bake', 6: 'laohu-garage' }

const avatarOf = (uid: number) => staticUrl(`avatars/${uid}.svg`)

let passwordHash = ''

function sampleMembers() {
  // Hashing is slow on purpose, so tests that create many databases hash only once.
  passwordHash ||= hashPasswordSync('orvane123')
  const crowded = sociableMembers.map(([uid, nickname, userid]) => ({ uid, userid, password: passwordHash, groupid: 2, nickname, mobile: `138000000${uid}`, avatar: staticUrl(`avatars/${uid + 61}.svg`) }))
  return [...mainMembers.map(([nickname, userid, gender, bio], index) => {
    const uid = index + 1
    const mobile = uid === WITHOUT_MOBILE ? '' : `1380000000${uid}`
    const msn = wechatIds[uid]
    const wechat = msn && { msn, wechat_qrcode: memberQrCodeUrl(uid) }
    return { uid, userid, password: passwordHash, nickname, mobile, avatar: avatarOf(uid), gender, bio, banned: nickname === '一夜暴富', inviter: uid === 3 ? 1 : 0, crowd: WITHOUT_CIRCLE.includes(uid) ? 0 : uid % 7 + 1, ...wechat }
  }), ...neighbours.map(({ uid, nickname, gender }, index) => ({
    uid,
    nickname,
    gender,
    userid: `orvane${uid}`,
    avatar: staticUrl(`avatars/${uid + 100}.svg`),
    crowd: uid % 7 + 1,
    regtime: now() - (neighbours.length - index) * 400_000,
    inviter: index < 12 ? DISTRIBUTOR : neighbours[0]!.uid,
    resideprovince: '浙江省',
    residecity: '绍兴市',
  })), ...trainees.map(trainee => ({
    ...trainee,
    userid: `orvane${trainee.uid}`,
    avatar: staticUrl(`avatars/${trainee.uid + 60}.svg`),
    regtime: now() - trainee.uid * 100_000,
  })), ...crowded]
}

/** They accept friend requests automatically. */
const autoAcceptingNeighbours = neighbours.slice(-6).map(({ uid }) => uid)

const sampleProviderAccounts = () => [{ provider: 'account', openId: 'fan-1', uid: 1, nickname: mainMembers[0][0], avatar: avatarOf(1) }]

export const seeds = [
  seed(members, sampleMembers),
  seed(memberSettings, () => autoAcceptingNeighbours.map(uid => ({ uid, validation_apply: 0 }))),
  seed(providerAccounts, sampleProviderAccounts),
]
