/*
 * Keeps the points of a group: members earn them by checking in, chatting and inviting, and
 * exchange them for tickets or balance from a stock the founder has paid for. Points are signed
 * entries in groupPoints, from which groupPointsOf works out balances; pointRules holds one row
 * per group with the rules and the stock in hundredths. Requests from pages are refused with an
 * exception, while rewards for messages and invitations are skipped silently. Nothing awaits
 * between a check and the writes that rely on it, so simultaneous requests can't both spend the
 * same stock.
 */
import { and, desc, eq } from 'drizzle-orm'
import type { PointsLogReply, PointsMembersReply, PointsRules, SignReply } from '../../src/page-group/points/points.dto'
import type { Data } from '../base/database'
import { dayText, now, startOfDay, yesterday } from '../base/dates'
import { pointRules, pointRulesOf, groupPoints, groupPointsOf, groupCheckIns } from '../data/groupPoints'
import type { Group } from '../data/groups'
import { findGroup, findGroupMember, isManager } from '../data/groups'
import { findMember } from '../data/members'
import { move, refund } from '../money/ledger'
import { paged, pagesOf } from '../paging'
import type { Call } from '../routing'
import { isRecord, Refusal, text, whole } from '../routing'
import { managedToolGroup, toolGroup } from './access'
import { membersFor } from './groupInfo'

const MAX_POINTS = 1_000_000
const MAX_REMARK_LENGTH = 100

/** The pages about points read the reason of a refusal from `msg`. */
class PointsRefusal extends Refusal {
  override toReply() {
    return { ...super.toReply(), msg: this.message }
  }
}

/**
 * Pages send the group as `gid` or as `cid`; `gid` wins if both are there.
 */
const pointsGroup = (call: Call) => toolGroup(call, call.params.gid ?? call.params.cid)

/** The rules with the remaining stock in tickets (credit1) and yuan (credit2). */
export function shownRules(data: Data, gid: number): PointsRules {
  const rules = pointRulesOf(data, gid)
  return { ...rules, credit1: rules.credit1 / 100, credit2: rules.credit2 / 100 }
}

/**
 * The numeric rules that saveRules accepts. The stock, credit1 and credit2, is left out on
 * purpose, so a form that sends it back changes nothing; a new numeric rule must be listed here to
 * be saved.
 */
const amounts = [
  'daily_basic_points',
  'daily_check_in_points',
  'highest_day_points',
  'speech_reward_points',
  'speech_limit_points',
  'invite_friends_points',
  'exchange_rate_limit',
  'exchange_rate_credit1',
  'exchange_rate_credit2',
] as const

/** Saves the rules. The stock can't be changed here, since it is paid for. */
export function saveRules(call: Call) {
  const { data, params } = call
  const { id: gid } = managedToolGroup(call, params.gid).group
  const given = isRecord(params.rules) ? params.rules : {}
  const typed = amounts.filter(name => name in given).map(name => [name, text(given[name])] as const)
  // Digits alone pass, so signs, decimals and exponents are refused; an empty field passes and
  // becomes 0. All values are checked before the write, so one bad value saves none.
  if (typed.some(([, amount]) => !/^\d*$/.test(amount) || Number(amount) > MAX_POINTS))
    throw new Refusal('请输入有效分值')
  const fields = Object.fromEntries(typed.map(([name, amount]) => [name, Number(amount)]))
  // Left alone if not sent. A value other than true or 1 switches points off.
  const status = 'status' in given ? { status: given.status === true || whole(given.status) === 1 } : {}
  // The first save inserts the row, later ones update just the given fields and so keep the stock.
  // Repeating `gid` in `set` keeps the clause from being empty when no field was given.
  data.db.insert(pointRules).values({ gid, ...status, ...fields })
    .onConflictDoUpdate({ target: pointRules.gid, set: { gid, ...status, ...fields } }).run()
}

/**
 * The gate for checking in and exchanging. Reading the log or the check-in state doesn't pass
 * through it, so both remain available while points are switched off.
 */
function activeRules(call: Call) {
  const membership = pointsGroup(call)
  const rules = pointRulesOf(call.data, membership.group.id)
  if (!rules.status)
    throw new PointsRefusal('群积分功能未开启')
  return { ...membership, rules }
}

/**
 * A function rather than a constant, since the server runs on past midnight.
 */
const today = () => dayText(now())

/** Whether the member has checked in today, and the number of consecutive days. */
export function checkInState(call: Call): SignReply {
  const last = call.data.find(groupCheckIns, { gid: pointsGroup(call).group.id, uid: call.member!.uid })
  const signedToday = last?.day === today()
  // A run that ended yesterday still counts, as today's check-in can continue it. With 4 days up
  // to yesterday this gives 4; with an older last day it gives 0.
  return { type: 'success', signedToday, signDays: last && (signedToday || last.day === yesterday()) ? last.days : 0 }
}

export function checkInToGroup(call: Call): SignReply {
  const { data } = call
  const { me: { uid }, group: { id: gid }, rules } = activeRules(call)
  const { signedToday, signDays } = checkInState(call)
  if (signedToday)
    throw new PointsRefusal('今日已签到')
  const days = signDays + 1
  const run = { day: today(), days }
  // Each member has one row per group, which is overwritten, so just the latest run is known.
  data.db.insert(groupCheckIns).values({ gid, uid, ...run }).onConflictDoUpdate({ target: [groupCheckIns.gid, groupCheckIns.uid], set: run }).run()
  // `signDays` counts the days before today. With 5 basic points, 3 per day and a highest of 10,
  // the days bring 5, 8 and then 10 instead of 11.
  const earned = Math.min(rules.highest_day_points, rules.daily_basic_points + rules.daily_check_in_points * signDays)
  // With nothing earned the check-in still counts for the run, but no empty entry is logged.
  if (earned)
    data.add(groupPoints, { gid, uid, kind: 'sign', points: earned, remark: '群签到奖励' })
  return { type: 'success', signedToday: true, signDays: days, points: earned }
}

const goods = { credit1: '流量券', credit2: '余额' }

/** Exchanges points for tickets or balance out of the founder's stock. */
export function exchangeGroupPoints(call: Call, account: keyof typeof goods | undefined) {
  const { data } = call
  const { me: { uid }, group, rules } = activeRules(call)
  const gid = group.id
  const num = whole(call.params.num)
  // A rate of 0 means that the account is switched off; an unknown account is treated the same
  // way.
  const rate = account ? rules[`exchange_rate_${account}`] : 0
  if (!account || !rate)
    throw new PointsRefusal('该项兑换未开启')
  if (num < 1 || num > MAX_POINTS)
    throw new PointsRefusal('请输入有效数量')
  // Two yuan at a rate of 100 cost 200 points and take 200 hundredths from the stock.
  const cost = num * rate
  const cents = num * 100
  if (groupPointsOf(data, gid, uid) < cost)
    throw new PointsRefusal('积分不足')
  // Exchanges are logged as negative points, so subtracting today's sum adds what was spent. After
  // 100 points today, another 100 make 200, which a limit of 200 just allows.
  if (cost - groupPointsOf(data, gid, uid, 'exchange', startOfDay()) > rules.exchange_rate_limit)
    throw new PointsRefusal(`每日最多兑换${rules.exchange_rate_limit}积分`)
  if (rules[account] < cents)
    throw new PointsRefusal(`群主的${goods[account]}库存不足`)
  // All checks are done by now. The payment names no payer, because the founder's account was
  // already charged when the stock was added.
  data.change(pointRules, { gid }, { [account]: rules[account] - cents })
  data.add(groupPoints, { gid, uid, kind: 'exchange', points: -cost, remark: `兑换${num}${account === 'credit1' ? '张流量券' : '元余额'}` })
  move(data, { account, to: uid, cents, remark: `群积分兑换：${group.name}` })
}

/** Moves credit of the founder, in hundredths, into the group's stock. */
export function addStock(data: Data, group: Group, account: keyof typeof goods, cents: number) {
  // Charges the founder first: if this throws, the stock isn't raised without payment.
  move(data, { account, from: group.uid, cents, remark: `群积分兑换库存：${group.name}` })
  const rules = { ...pointRulesOf(data, group.id) }
  const stock = { [account]: rules[account] + cents }
  // A group that never saved rules has no row yet, hence the insert. On conflict just the one
  // stock column changes.
  data.db.insert(pointRules).values({ gid: group.id, ...stock }).onConflictDoUpdate({ target: pointRules.gid, set: stock }).run()
}

/** Deletes all points of a group that is dissolved, and refunds the remaining stock to the founder. */
export function closePoints(data: Data, group: Group) {
  // Read before the rows are deleted below; afterwards the amounts to refund would be gone.
  const rules = pointRulesOf(data, group.id)
  for (const account of ['credit1', 'credit2'] as const) {
    if (rules[account])
      refund(data, { account, to: group.uid, cents: rules[account], remark: `退还群积分兑换库存：${group.name}` })
  }
  for (const table of [pointRules, groupPoints, groupCheckIns])
    data.remove(table, { gid: group.id })
}

/** The points log of a member; managers may read those of others. */
export function pointsLog(call: Call): PointsLogReply {
  const { data, params } = call
  const { me, group } = pointsGroup(call)
  // Without a uid, members get their own log.
  const uid = whole(params.uid) || me.uid
  if (uid !== me.uid && !isManager(data, group, me.uid))
    throw new Refusal('您无权进行该操作')
  const of = { gid: group.id, uid }
  // Sorted by time before id, because rewardMessage renews the time of an existing entry; the id
  // separates entries of the same second.
  const query = data.db.select({ id: groupPoints.id, points: groupPoints.points, remark: groupPoints.remark, addtime: groupPoints.addtime }).from(groupPoints)
    .where(and(eq(groupPoints.gid, of.gid), eq(groupPoints.uid, uid)))
    .orderBy(desc(groupPoints.addtime), desc(groupPoints.id))
  const { list } = paged({ params: { page: params.page, pagesize: params.pageSize } }, query)
  // The total and the points cover the whole log, not just this page.
  return { type: 'success', list, total: data.count(groupPoints, of), userInfo: { avatar: findMember(data, uid)?.avatar ?? '', points: groupPointsOf(data, of.gid, uid) } }
}

export function pointsMembers(call: Call): PointsMembersReply {
  const { data, params } = call
  const { me, group } = managedToolGroup(call, params.gid)
  const keyword = text(params.keyword).toLowerCase()
  // An empty keyword matches everyone. A number must be the complete uid: 3 finds member 3 but not
  // 13, unless the name contains it.
  const found = membersFor(data, group, me.uid).all().filter(({ uid, name }) => name.toLowerCase().includes(keyword) || String(uid) === keyword)
  const { list, page, pagesize } = paged({ params: { page: params.page, pagesize: params.pageSize } }, pagesOf(found), 15)
  // Balances are worked out after paging, so just for the members shown.
  return {
    type: 'success',
    list: list.map(({ uid, name, avatar }) => ({ uid, nickname: name, avatar, points: groupPointsOf(data, group.id, uid) })),
    page,
    pageSize: pagesize,
    total: found.length,
  }
}

/** Adds or deducts points of a member, as a manager. */
export function adjustPoints(call: Call) {
  const { data, params } = call
  const { me, group: { id: gid } } = managedToolGroup(call, params.cid)
  const uid = whole(params.uid)
  const amount = whole(params.amount)
  const isAward = params.type === 'add'
  if (!findGroupMember(data, gid, uid))
    throw new PointsRefusal('该成员已不在群内')
  if (amount < 1 || amount > MAX_POINTS || !(isAward || params.type === 'sub'))
    throw new PointsRefusal('请输入有效分值')
  // Keeps a deduction from taking the balance below zero; deducting exactly what is there is
  // allowed.
  if (!isAward && groupPointsOf(data, gid, uid) < amount)
    throw new PointsRefusal('积分不足')
  const remark = text(params.remark).slice(0, MAX_REMARK_LENGTH) || (isAward ? '群主奖励' : '群主扣除')
  // The sign carries the direction, and `peer` records which manager made the change.
  data.add(groupPoints, { gid, uid, kind: 'manager', points: isAward ? amount : -amount, remark, peer: me.uid })
}

/** The group's rules; undefined while no points can be earned. */
function earningRules(data: Data, group: Group | undefined) {
  const rules = group && group.tools_until > now() ? pointRulesOf(data, group.id) : undefined
  return rules?.status ? rules : undefined
}

/** Rewards a message in the group's chat. All rewards of a day share one log entry. */
export function rewardMessage(data: Data, group: Group, uid: number) {
  const rules = earningRules(data, group)
  if (!rules)
    return
  const since = startOfDay()
  const earned = groupPointsOf(data, group.id, uid, 'speech', since)
  // With a reward of 2 and a limit of 5, messages bring the total to 2, 4 and 5. Math.max matters
  // when the limit has been lowered during the day: 8 earned points stay 8 under a new limit of 5.
  const total = Math.max(earned, Math.min(rules.speech_limit_points, earned + rules.speech_reward_points))
  if (total === earned)
    return
  const line = { gid: group.id, uid, kind: 'speech' } as const
  // Looks for today's entry, which then takes the new total, not the difference. An entry from an
  // earlier day is left as it is.
  const [last] = data.rows(groupPoints, line).filter(({ addtime }) => addtime >= since)
  if (last)
    data.change(groupPoints, { id: last.id }, { points: total, addtime: now() })
  else
    data.add(groupPoints, { ...line, points: total, remark: '群聊发言奖励' })
}

/** Rewards an inviter, once for each invited member, even if they leave and rejoin. */
export function rewardInvitation(data: Data, gid: number, inviter: number, invited: number) {
  const rules = earningRules(data, findGroup(data, gid))
  const line = { gid, uid: inviter, kind: 'invite', peer: invited } as const
  // The entry itself, with the invited member as `peer`, is the record that the reward was paid.
  // Inviters who have left the group get nothing.
  if (!rules?.invite_friends_points || !findGroupMember(data, gid, inviter) || data.count(groupPoints, line))
    return
  data.add(groupPoints, { ...line, points: rules.invite_friends_points, remark: `邀请${findMember(data, invited)?.nickname ?? '好友'}进群` })
}
