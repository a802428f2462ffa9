/*
 * Builds the profile page of one member as a particular viewer may see it, where the viewer can
 * also be a visitor who isn't signed in. `memberProfile` finds the member first, then works out
 * the relation between the two, and derives from it which contact details and actions the page
 * offers. The helpers query messages and moments from the viewer's side, so two viewers can get
 * different counts for the same member. Nothing is written here, and the relation has to be known
 * before the flags that depend on it.
 */
import { and, count, desc, eq, ne, sql } from 'drizzle-orm'
import type { MemberPerson, MemberProfile, MemberRelation } from '../../src/page-member/index/member.dto'
import { kinds } from '../../src/shared/chat'
import { STORED_ORIGIN } from '../base/addresses'
import type { Data } from '../base/database'
import { businessCards } from '../data/businessCards'
import { privateChatKey } from '../data/conversationKeys'
import { messages, participants } from '../data/conversations'
import { findGroup, findGroupMember, isManager } from '../data/groups'
import type { Member } from '../data/members'
import { findMember, memberSettingsOf } from '../data/members'
import { merchantsOf } from '../data/merchants'
import { moments } from '../data/moments'
import { findFriendship, follows, followStatus, hasBlocked, waitingRequest } from '../data/relations'
import { visibleTo } from '../moments/moments'
import { mayTrade, openProvider } from '../money/providerTrades'
import type { Call } from '../routing'
import { Refusal, whole } from '../routing'
import { labelSummary } from './friendLabels'
import { isRealNameVerified } from './identities'
import { maySeeWechatCode } from './wechatCodes'

/**
 * Limits both the moments read for the album and the pictures returned from them.
 */
const ALBUM_PICTURES = 4

/** The member whom a call names with `uid`. */
export function namedMember({ data, params }: Call): Member {
  // The refusal below ends the call, so code after `namedMember` can rely on an existing member.
  const member = findMember(data, whole(params.uid))
  if (!member)
    throw new Refusal('用户不存在', { redirect: 'back' })
  return member
}

/** The friendship, the waiting request and the common group of the viewer and the member. */
function relation(data: Data, viewer: Member | undefined, { uid }: Member, gid: number): MemberRelation {
  // Visitors and members on their own page have no relation to look up. The zeros also keep
  // `isFriend` and `isBlocked` false in `memberProfile`.
  if (!viewer || viewer.uid === uid)
    return { friend: { id: 0, fuid: 0, status: 0, muted: 0, remark: '' }, tofriend: { apply: 0, note: '' }, group: { id: 0, ismanager: false } }
  // The friendship and the block are read from the viewer's side, but the request in the other
  // direction: it is the one that the member has sent and the viewer can answer.
  const friendship = findFriendship(data, viewer.uid, uid)
  const isBlocked = hasBlocked(data, viewer.uid, uid)
  const request = waitingRequest(data, uid, viewer.uid)
  // The group counts only if the viewer belongs to it. Otherwise `group` is falsy, and the reply
  // has id 0 and no manager rights.
  const group = findGroupMember(data, gid, viewer.uid) && findGroup(data, gid)
  // `id` and `status` together encode three cases. A friend has the id of the friendship and
  // status 1, a stranger has 0 and 0, and a blocked member has an id above 0 with status 0. A
  // blocked stranger has no friendship to take an id from, so the block itself gives 1.
  // `memberProfile` relies on this to recognise a block.
  return {
    friend: {
      id: friendship?.id ?? Number(isBlocked),
      fuid: uid,
      status: Number(friendship !== undefined && !isBlocked),
      muted: Number(data.find(participants, { key: privateChatKey(viewer.uid, uid), uid: viewer.uid })?.muted ?? false),
      remark: friendship?.remark ?? '',
    },
    tofriend: { apply: Number(request !== undefined), note: request?.note ?? '' },
    group: { id: group?.id ?? 0, ismanager: group ? isManager(data, group, viewer.uid) : false, protective: group?.protective ?? false },
  }
}

/** How many messages the two have exchanged, and how many of them the member has written. */
function interaction(data: Data, viewer: Member | undefined, { uid }: Member) {
  // System messages, such as the greeting that opens a new friendship, were written by neither
  // side and don't count. For a visitor, uid 0 stands in the key.
  const talk = and(eq(messages.key, privateChatKey(viewer?.uid ?? 0, uid)), ne(messages.highmode, kinds.system))
  // The comparison gives 1 or 0 per message, so its total is the number written by the member: of
  // 5 messages with 2 by the member, the result is 5 and 2. In SQLite, `total` gives 0 without
  // rows, where `sum` would give null.
  const found = data.db.select({ total: count(), peer: sql<number>`total(${messages.uid} = ${uid})` }).from(messages).where(talk).get()
  return { interaction_total_count: found?.total ?? 0, interaction_peer_count: found?.peer ?? 0 }
}

/** The number of the moments that the viewer can see, and the newest pictures. */
function album(data: Data, viewer: Member | undefined, { uid }: Member) {
  // Shared by both queries, so that a moment hidden from the viewer adds neither to the count nor
  // to the pictures.
  const seen = and(eq(moments.uid, uid), visibleTo(data, viewer))
  // A moment can hold several pictures, so the list is cut again after flattening. If the newest
  // four have 3, 0, 2 and 5 pictures, the album shows the three of the first and one of the third.
  const newest = data.db.select({ pics: moments.pics }).from(moments).where(seen).orderBy(desc(moments.id)).limit(ALBUM_PICTURES).all()
  return {
    count: data.db.select({ count: count() }).from(moments).where(seen).get()?.count ?? 0,
    pictures: newest.flatMap(({ pics }) => pics).slice(0, ALBUM_PICTURES),
  }
}

export function memberProfile(call: Call): MemberProfile {
  const { data, member: viewer, params } = call
  const member = namedMember(call)
  const { uid, userid, nickname, avatar, gender, bio, groupid, banned, wechat_qrcode, msn } = member
  const relations = relation(data, viewer, member, whole(params.fg))
  // False for visitors as well as on one's own page, which switches off messages, friend requests,
  // blocking and reports for both.
  const isOther = viewer !== undefined && viewer.uid !== uid
  const isFriend = relations.friend.status === 1
  // Relies on the encoding in `relation`: an id without status 1 means that the viewer has blocked
  // the member. A block in the other direction doesn't show here.
  const isBlocked = relations.friend.id > 0 && !isFriend
  const { count: moments_count, pictures: albums } = album(data, viewer, member)
  // The status adds 1 if the viewer follows the member and 2 if the member follows the viewer, so
  // 3 is mutual. The three flags below are read from it.
  const status = isOther ? followStatus(data, viewer.uid, uid) : 0
  const { validation_apply, album_open } = memberSettingsOf(data, uid)
  const card = data.find(businessCards, { uid })
  const provider = openProvider(data, uid)
  // The set drops a city with the same name as its province, and the filter drops empty parts. 广东省
  // and 东莞市 give "广东省 东莞市", and two empty parts give an empty string, which leaves the row out of
  // `details`.
  const region = [...new Set([member.resideprovince, member.residecity])].filter(Boolean).join(' ')
  // `makefriend` needs a relation id of 0, which excludes friends and blocked members alike.
  // `moments` stays open to visitors, while other members need a friendship or the member's
  // `album_open` setting.
  return {
    title: '名片',
    userid: 'Orvane号',
    member: {
      uid,
      // Visitors don't see the account number, since members sign in with it.
      userid: viewer ? userid : '',
      nickname,
      avatar,
      gender,
      bio,
      groupid,
      wechat_qrcode: maySeeWechatCode(data, viewer, member) ? wechat_qrcode : '',
      status: Number(!banned),
      is_s: Number(provider !== undefined),
      provider_trade_visible: provider !== undefined && mayTrade(data, provider, viewer?.uid ?? 0),
      // The WeChat id is for friends only.
      msn: isFriend || viewer?.uid === uid ? msn : '',
      moments_count,
      following_count: data.count(follows, { uid }),
      fans_count: data.count(follows, { fuid: uid }),
      creditScore: 100,
      ...interaction(data, viewer, member),
      occupation_tags: card?.occupation ?? '',
      brand_link: card?.brand_link ? JSON.parse(card.brand_link) as MemberPerson['brand_link'] : null,
      is_following: status === 1 || status === 3,
      is_fan: status >= 2,
      is_mutual: status === 3,
      friend_label_summary: viewer && (isFriend || !isOther) ? labelSummary(data, viewer, uid) : '',
    },
    actions: {
      sendmsg: isOther && !isBlocked,
      makefriend: isOther && relations.friend.id === 0,
      moments: !isBlocked && (!isOther || isFriend || album_open === 1),
      shielding: isOther,
      transfer: isFriend,
      report: isOther,
    },
    navs: merchantsOf(data, uid).map(({ id, name }) => ({ title: `商家：${name}`, url: `member/index?mid=${id}` })),
    profiles: [...card?.occupation ? [{ title: '身份角色' }] : [], { title: '实名认证', value: isRealNameVerified(data, uid) ? '已认证' : '未认证' }],
    details: [
      ...region ? [{ title: '地区', value: region }] : [],
      ...bio ? [{ title: '个性签名', value: bio }] : [],
    ],
    validation_apply,
    ...relations,
    albums,
    shareinfo: { title: nickname, cover: avatar, url: `${STORED_ORIGIN}/#/page-member/index?uid=${uid}`, desc: bio },
  }
}
