/*
 * Lets members pay to put their card into a pool from which cards are recommended to others.
 * `planConfig` describes the offer and the member's standing, `joinCardPool` checks, charges and
 * enters the member, and `poolFor` is the query for the cards that one member may be shown.
 * Joining uses that same query to find the first contacts, so blocked members are left out there
 * too. `poolContactRow` turns a row of the query into what the app displays.
 */
import { and, desc, eq, getTableColumns, ne, notInArray } from 'drizzle-orm'
import type { ContactRow, PlanConfig } from '../../src/page-recommend/recommend.dto'
import { staticUrl } from '../base/addresses'
import type { Data } from '../base/database'
import { now } from '../base/dates'
import { accountNames, balanceOf } from '../data/accounts'
import { businessCards } from '../data/businessCards'
import type { Member } from '../data/members'
import { members, whereActive } from '../data/members'
import { cardPool, recommendations } from '../data/recommendations'
import { blockedOrBlocking, friendships } from '../data/relations'
import { isRealNameVerified } from '../members/identities'
import { isVip, memberGroups, rightsOf } from '../members/memberGroups'
import { move } from '../money/ledger'
import { Refusal } from '../routing'
import { recommend } from './recommendations'

/** price of joining, in hundredths of a lucky-bag point */
const PRICE = 1000
/** number of members whom a newcomer is introduced to on joining */
const FIRST_CONTACTS = 10
/**
 * Only names the level in the hint; `isVip` decides who may join.
 */
const LOWEST_LEVEL = memberGroups[2]!.title

const levelHint = `${LOWEST_LEVEL}及以上等级可加入名片池`

export const isInPool = (data: Data, uid: number) => Boolean(data.find(cardPool, { uid }))

export function planConfig(data: Data, member: Member): PlanConfig {
  const { uid } = member
  const isIn = isInPool(data, uid)
  // Whoever is in the pool stays allowed, even if `isVip` no longer holds.
  const isAllowed = isIn || isVip(member)
  // Amounts are kept in hundredths: the price of 1000 shows as 10, and a balance of 1099 is
  // rounded down to 10.
  return {
    card_points: PRICE / 100,
    user_points: Math.floor(balanceOf(data, uid, 'network_points') / 100),
    points_name: accountNames.network_points,
    allow_card_pool: isAllowed,
    in_card_pool: isIn,
    authenticated: isRealNameVerified(data, uid),
    cardpool_require_realname: !isIn,
    join_agreement_name: '名片池服务协议',
    join_agreement_url: staticUrl('cardpool.html'),
    join_rule_desc: '<p>1. 加入后，系统会把您的名片推荐给合适的会员。</p><p>2. 对方添加您、打招呼并发来福袋后，请及时确认。</p><p>3. 加入时会开启“接收陌生人消息”，并关闭“加我为好友需要验证”，您可随时在设置中改回。</p>',
    plan_advs: [1, 2].map(number => ({ type: 'pic', pic: staticUrl(`recommend/plan${number}.svg`), url: '' })),
    member_upgrade_required: !isAllowed,
    current_group_title: rightsOf(member).title,
    cardpool_level_hint: levelHint,
    cardpool_auto_grant: false,
  }
}

/** Cards in the pool that can be recommended to a member. */
export function poolFor(data: Data, { uid }: Member) {
  // The left join keeps members without a stored card, whose `card` is null. The uid settles the
  // order of those who joined at the same time. `$dynamic` lets callers add clauses to the query.
  return data.db.select({ ...getTableColumns(cardPool), member: members, card: businessCards }).from(cardPool)
    .innerJoin(members, eq(members.uid, cardPool.uid))
    .leftJoin(businessCards, eq(businessCards.uid, cardPool.uid))
    .where(and(ne(cardPool.uid, uid), whereActive, notInArray(cardPool.uid, blockedOrBlocking(data, uid))))
    .orderBy(desc(cardPool.addtime), cardPool.uid)
    .$dynamic()
}

/**
 * An empty introduction falls back to the member's bio, while empty benefits stay empty.
 */
export function poolContactRow(data: Data, { member, card, views }: ReturnType<ReturnType<typeof poolFor>['all']>[number]): ContactRow {
  const { uid, avatar, nickname, bio } = member
  return {
    uid,
    avatar,
    nickname,
    membership_label: isVip(member) ? rightsOf(member).title : '',
    membership_type: 'VIP',
    authenticated: isRealNameVerified(data, uid),
    introduction: card?.self_intro || bio,
    benefits: card?.benefits ?? '',
    view_count: views,
  }
}

/** Joins the pool. The newcomer and the newest other members, without friends, are recommended to each other. */
export function joinCardPool(data: Data, member: Member, hasAgreed: boolean) {
  const { uid } = member
  // The four conditions come before the payment, so a refusal costs nothing.
  if (!isRealNameVerified(data, uid))
    throw new Refusal('加入名片池需要先完成实名认证')
  if (!isVip(member))
    throw new Refusal(levelHint)
  if (isInPool(data, uid))
    throw new Refusal('您已经加入名片池，无需重复申请')
  if (!hasAgreed)
    throw new Refusal('请先阅读并同意用户注册协议')
  // Paying comes first: if `move` throws, the member isn't entered into the pool.
  move(data, { account: 'network_points', from: uid, cents: PRICE, remark: '加入名片池' })
  data.add(cardPool, { uid, addtime: now() })

  const friends = data.rows(friendships, { uid }).map(({ fuid }) => fuid)
  // Friends are removed before the cut, so they don't use up any of the ten places. The query
  // lists the newest first and leaves out the newcomer.
  const others = poolFor(data, member).all().map(other => other.uid).filter(other => !friends.includes(other)).slice(0, FIRST_CONTACTS)
  for (const other of others) {
    // Each direction is tested on its own, since one of the two may exist already. The last
    // argument is 1 for the other member's row and 2 for the newcomer's.
    if (!data.find(recommendations, { uid: other, target: uid }))
      recommend(data, other, uid, 1)
    if (!data.find(recommendations, { uid, target: other }))
      recommend(data, uid, other, 2)
  }
}
