import { staticUrl } from '../../base/addresses'
import type { Data } from '../../base/database'
import type { Member } from '../members'
import { members } from '../members'
import { follows, friendships } from '../relations'
import { addLargeGroups } from './largeGroups'

/** How many friends these sample members have. The friends are created at the first sign-in. */
const friendCounts: Record<number, number> = { 40: 40, 41: 1200, 42: 12_000 }

const FIRST_UID = 1001
const AVATARS = 60
/** The number of friends who belong to the premium network. */
const IN_NETWORK = 500
/** The number of friends who also follow the member, and of those whom the member follows back. */
const FOLLOWERS = 5000
const FOLLOWED = 600
/** The number of friends who all have an avatar; of the others only a fifth has one. */
const WITH_AVATAR = 400
const BATCH_SIZE = 500

const surnames = [...'王李张刘陈杨黄赵吴周徐孙马朱胡郭何高林罗郑梁谢宋唐许韩冯邓曹彭曾肖田董袁潘于蒋蔡余杜叶程苏魏吕丁任沈姚卢姜崔钟谭陆汪范金石廖贾夏韦付方白邹孟熊秦邱江尹薛闫段雷侯龙史陶黎贺顾毛郝龚邵万钱严武戴莫孔向汤欧艾安柏冉饶荣柔牛聂宁齐祁']
const givenNames = [...'晨宇浩然子涵欣怡佳琪思远明轩雨桐梓萱俊杰雅婷文博诗韵志强丽娜晓峰静海燕建国云帆若溪知夏']
const nicknames = ['Amy', 'Bella', 'Cindy', 'Daniel', 'Emma', 'Felix', 'Grace', 'Henry', 'Ivy', 'Jack', 'Kevin', 'Leo', 'Mia', 'Nina', 'Oscar', 'Penny', 'Quinn', 'Ray', 'Sam', 'Tina', 'Uma', 'Vera', 'Will', 'Xenia', 'Yuki', 'Zoe', '007号观众', '🌙夜航船']

const itemAt = (list: string[], at: number) => list[at % list.length]!

function nameOf(index: number): string {
  if (index % 9 === 4)
    return itemAt(nicknames, Math.floor(index / 9))
  const name = itemAt(surnames, index * 7) + itemAt(givenNames, index * 13 + 5)
  return index % 4 ? name + itemAt(givenNames, index * 31 + Math.floor(index / 50)) : name
}

const batches = (count: number) => Array.from({ length: Math.ceil(count / BATCH_SIZE) }, (_, part) => Array.from({ length: Math.min(BATCH_SIZE, count - part * BATCH_SIZE) }, (_, at) => part * BATCH_SIZE + at))

/** Creates the friends of a sample member with many friends. They are the same people for all such members. */
export function addSampleFriends(data: Data, { uid }: Member) {
  const wanted = friendCounts[uid]
  if (!wanted || data.count(friendships, { uid }))
    return
  for (const indexes of batches(wanted)) {
    data.db.insert(members).values(indexes.map((index) => {
      const avatar = (index < WITH_AVATAR || index % 5 === 0) && { avatar: staticUrl(`avatars/${101 + index % AVATARS}.svg`) }
      return { uid: FIRST_UID + index, nickname: nameOf(index), userid: `orvane${FIRST_UID + index}`, gender: 1 + index % 2, crowd: index < IN_NETWORK ? 1 + index % 7 : 0, ...avatar }
    })).onConflictDoNothing().run()
    data.db.insert(friendships).values(indexes.flatMap((index) => {
      const fuid = FIRST_UID + index
      return [{ uid, fuid }, { uid: fuid, fuid: uid }]
    })).run()
    const following = indexes.filter(index => index < FOLLOWERS).flatMap((index) => {
      const fuid = FIRST_UID + index
      return [{ uid: fuid, fuid: uid, seen: true }, ...index < FOLLOWED ? [{ uid, fuid, seen: true }] : []]
    })
    if (following.length)
      data.db.insert(follows).values(following).run()
  }
  addLargeGroups(data, uid, FIRST_UID)
}
