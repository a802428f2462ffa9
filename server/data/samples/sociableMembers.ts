import type { Data } from '../../base/database'
import type { Member } from '../members'
import { staticUrl } from '../../base/addresses'
import { addLargeGroups } from './largeGroups'
import { members } from '../members'
import { follows, friendships } from '../relations'

/** Sample members who know many people, and how many. They only come into being when they are needed. */
const sociable: Record<number, number> = { 40: 40, 41: 1200, 42: 12_000 }

const firstUid = 1001
const portraits = 60
/** Those of them who belong to the premium network. */
const networked = 500
/** Most of them are followers too, and these are followed back. */
const fans = 5000
const followed = 600
/** Beyond these only some have a picture. */
const pictured = 400
const batch = 500

const surnames = [...'王李张刘陈杨黄赵吴周徐孙马朱胡郭何高林罗郑梁谢宋唐许韩冯邓曹彭曾肖田董袁潘于蒋蔡余杜叶程苏魏吕丁任沈姚卢姜崔钟谭陆汪范金石廖贾夏韦付方白邹孟熊秦邱江尹薛闫段雷侯龙史陶黎贺顾毛郝龚邵万钱严武戴莫孔向汤欧艾安柏冉饶荣柔牛聂宁齐祁']
const given = [...'晨宇浩然子涵欣怡佳琪思远明轩雨桐梓萱俊杰雅婷文博诗韵志强丽娜晓峰静海燕建国云帆若溪知夏']
const nicknames = ['Amy', 'Bella', 'Cindy', 'Daniel', 'Emma', 'Felix', 'Grace', 'Henry', 'Ivy', 'Jack', 'Kevin', 'Leo', 'Mia', 'Nina', 'Oscar', 'Penny', 'Quinn', 'Ray', 'Sam', 'Tina', 'Uma', 'Vera', 'Will', 'Xenia', 'Yuki', 'Zoe', '007号观众', '🌙夜航船']

const pick = (list: string[], at: number) => list[at % list.length]!

function nameOf(index: number): string {
  if (index % 9 === 4)
    return pick(nicknames, Math.floor(index / 9))
  const name = pick(surnames, index * 7) + pick(given, index * 13 + 5)
  return index % 4 ? name + pick(given, index * 31 + Math.floor(index / 50)) : name
}

const batches = (count: number) => Array.from({ length: Math.ceil(count / batch) }, (_, part) => Array.from({ length: Math.min(batch, count - part * batch) }, (_, at) => part * batch + at))

/** Gives a sociable sample member their friends, who are the same people for all of them. */
export function addFriendsOfSociable(data: Data, { uid }: Member) {
  const wanted = sociable[uid]
  if (!wanted || data.count(friendships, { uid }))
    return
  for (const indexes of batches(wanted)) {
    data.db.insert(members).values(indexes.map((index) => {
      const avatar = (index < pictured || index % 5 === 0) && { avatar: staticUrl(`avatars/${101 + index % portraits}.svg`) }
      return { uid: firstUid + index, nickname: nameOf(index), userid: `orvane${firstUid + index}`, gender: 1 + index % 2, crowd: index < networked ? 1 + index % 7 : 0, ...avatar }
    })).onConflictDoNothing().run()
    data.db.insert(friendships).values(indexes.flatMap((index) => {
      const fuid = firstUid + index
      return [{ uid, fuid }, { uid: fuid, fuid: uid }]
    })).run()
    const following = indexes.filter(index => index < fans).flatMap((index) => {
      const fuid = firstUid + index
      return [{ uid: fuid, fuid: uid, seen: true }, ...index < followed ? [{ uid, fuid, seen: true }] : []]
    })
    if (following.length)
      data.db.insert(follows).values(following).run()
  }
  addLargeGroups(data, uid, firstUid)
}
