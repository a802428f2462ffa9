/*
 * Sells exposure packages for flow tickets and uses up the showings they contain. A purchase
 * checks the stars, takes the payment, then adds showings to the member's card and stars to the
 * card or to one of the member's nodes, and finally follows random members. Showings belong to the
 * card as a whole, whichever node was chosen. They go down by one when a viewer sees the card for
 * the first time in an hour, which the shared Impressions service decides.
 */
import { and, eq, gt, inArray, ne, notInArray, or, sql } from 'drizzle-orm'
import type { ExposurePageData } from '../../src/page-member/exposure/exposure.dto'
import type { Data } from '../base/database'
import { now } from '../base/dates'
import { balanceOf } from '../data/accounts'
import { cardNodes } from '../data/cardNodes'
import { exposures } from '../data/exposures'
import type { Member } from '../data/members'
import { members, whereActive } from '../data/members'
import { blockedOrBlocking, follows } from '../data/relations'
import { follow } from '../members/relations'
import { move } from '../money/ledger'
import type { Call } from '../routing'
import { Refusal, signedIn } from '../routing'
import { Impressions } from './impressions'
import { nodeName, nodesOf, ownNode } from './nodes'

/**
 * `trafficCoupon` is the price in flow tickets. The buyer also follows `uvFans` members automatically, who are
 * notified.
 */
const packages = [
  { id: 1, name: '一星曝光', starLevel: 1, trafficCoupon: 100, exposureCount: 1500, uvFans: 5 },
  { id: 2, name: '二星曝光', starLevel: 2, trafficCoupon: 200, exposureCount: 4000, uvFans: 10 },
  { id: 3, name: '三星曝光', starLevel: 3, trafficCoupon: 500, exposureCount: 12_000, uvFans: 20 },
  { id: 4, name: '四星曝光', starLevel: 4, trafficCoupon: 1200, exposureCount: 35_000, uvFans: 40 },
  { id: 5, name: '五星曝光', starLevel: 5, trafficCoupon: 3000, exposureCount: 100_000, uvFans: 80 },
]

/**
 * An empty hint becomes undefined, so the page gets no upgrade object at all.
 */
const pendingUpgrade = (hint: string) => hint ? { hint } : undefined

/**
 * Balances are kept in cents and shown in tickets, so 12,000 becomes 120. A member without a main
 * node gets id 0, which buyExposure takes as no node. The text in a node's `frozen` is both the
 * flag and the reason: empty means active.
 */
export function exposurePage(data: Data, { uid, nickname, avatar }: Member): ExposurePageData {
  const nodes = nodesOf(data, uid)
  const main = nodes.find(node => node.main)
  return {
    user: { nickname, avatar, trafficTotal: balanceOf(data, uid, 'credit1') / 100 },
    main_purchase_star_level: data.find(exposures, { uid })?.stars ?? 0,
    main_pool_member_id: main?.id ?? 0,
    main_pool_frozen: Boolean(main?.frozen),
    main_pool_freeze_reason: main?.frozen ?? '',
    main_pending_upgrade: pendingUpgrade(main?.upgrade ?? ''),
    subNodes: nodes.filter(node => !node.main).map(node => ({
      nodeId: String(node.id),
      name: nodeName(node),
      star_level: node.stars,
      frozen: node.frozen !== '',
      freeze_reason: node.frozen,
      pending_upgrade: pendingUpgrade(node.upgrade),
    })),
    dividendBaseNodeIds: [],
    packages: packages.map(({ id, ...one }) => ({ ...one, id: String(id) })),
  }
}

/**
 * Buys a package with the member's flow tickets. Returns the uids that the member now follows, and whether a frozen
 * node was unfrozen.
 */
export function buyExposure(data: Data, me: Member, id: number, nodeId: number) {
  const { uid } = me
  const bought = packages.find(one => one.id === id)
  if (!bought)
    throw new Refusal('未找到所选套餐')
  const { name, starLevel: stars, trafficCoupon, exposureCount, uvFans } = bought
  // Throws for an id that isn't one of the member's nodes, and gives undefined for 0, which then
  // means the card itself.
  const node = ownNode(data, uid, nodeId)
  // The main node shares the stars of the card; the other nodes have their own. Without a purchase
  // the card has 0 stars, so every package is open to it.
  const present = node && !node.main ? node.stars : data.find(exposures, { uid })?.stars ?? 0
  if (stars < present)
    throw new Refusal('不可购买低于当前星级的套餐')
  // With 2 stars at present, package 1 is refused above, package 2 passes only if the node isn't
  // frozen, and package 3 passes either way.
  if (node?.frozen && stars === present)
    throw new Refusal('节点已冻结，请购买更高星级的套餐')
  // Comes before all changes to the card and the node, because it throws when the tickets don't
  // suffice and the purchase must then leave no trace.
  move(data, { account: 'credit1', from: uid, cents: trafficCoupon * 100, remark: `名片曝光：${name}` })

  // For a node other than the main one the stars of the card stay as they are; only the showings
  // are added to it.
  const own = !node || node.main ? { stars } : {}
  // Adds to what is left instead of replacing it: 300 remaining showings and package 1 make 1800.
  data.db.insert(exposures).values({ uid, ...own, showings: exposureCount })
    .onConflictDoUpdate({ target: exposures.uid, set: { ...own, showings: sql`${exposures.showings} + ${exposureCount}` } }).run()
  // A pending upgrade hint is cleared only by a package with more stars; renewing at the same
  // level keeps it.
  if (node)
    data.change(cardNodes, { id: node.id }, { stars, frozen: '', ...stars > present && { upgrade: '' } })
  // `node` was read before the update, so its `frozen` still tells whether it was frozen at the
  // time of purchase.
  return { followed: followRandomMembers(data, me, uvFans), isUnfrozen: Boolean(node?.frozen) }
}

/** Follows random members of the premium network. */
function followRandomMembers(data: Data, me: Member, most: number): number[] {
  // Not run on its own: it becomes a subquery of the next statement. It keeps out members who are
  // followed already, so each one picked is a new follow.
  const followed = data.db.select({ uid: follows.fuid }).from(follows).where(eq(follows.uid, me.uid))
  // Gives fewer than `most` members, or none, when too few are left to follow.
  const strangers = data.db.select().from(members)
    .where(and(gt(members.crowd, 0), ne(members.uid, me.uid), whereActive, notInArray(members.uid, followed), notInArray(members.uid, blockedOrBlocking(data, me.uid))))
    .orderBy(sql`random()`).limit(most).all()
  strangers.forEach(stranger => follow(data, me, stranger, true))
  return strangers.map(({ uid }) => uid)
}

/** Counts an impression for each of these members' cards, which the caller has just seen. */
export function countImpressions(call: Call, seen: number[]) {
  const uids = call.use(Impressions).record(call, 'exposure', seen)
  // One statement lowers each card by 1, even if its uid is listed twice. The condition on
  // `showings` keeps it from falling below 0.
  if (uids.length)
    call.data.db.update(exposures).set({ showings: sql`${exposures.showings} - 1` }).where(and(inArray(exposures.uid, uids), gt(exposures.showings, 0))).run()
}

/** A random member with active exposure. */
export function exposedMember(call: Call): Member | undefined {
  const { data } = call
  const viewer = signedIn(call).uid
  // Exposure is active through either a time that hasn't passed or showings that are left. A
  // member with time alone can be picked at 0 showings, and nothing is subtracted then.
  const found = data.db.select({ member: members }).from(exposures).innerJoin(members, eq(members.uid, exposures.uid))
    .where(and(or(gt(exposures.until, now()), gt(exposures.showings, 0)), ne(members.uid, viewer), whereActive, notInArray(members.uid, blockedOrBlocking(data, viewer))))
    .orderBy(sql`random()`).limit(1).get()
  // Picking a member counts as showing the card, so callers needn't count it again. With nobody
  // found the list is empty and nothing changes.
  countImpressions(call, found ? [found.member.uid] : [])
  return found?.member
}
