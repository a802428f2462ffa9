import type { AdvertGoods } from '../advertising/advertPackages'
import { placeAdvert } from '../advertising/advertPackages'
import type { Data } from '../base/database'
import { DAY, now } from '../base/dates'
import { assistants } from '../data/assistant'
import { cuteNumbers } from '../data/cuteNumbers'
import { findGroup, findGroupMember, groups } from '../data/groups'
import { requiredFaceChecks } from '../data/identities'
import { activeMember, changeMember, findMember } from '../data/members'
import type { Order } from '../data/orders'
import type { Invitation } from '../groups/joining/invitations'
import { joinGroup } from '../groups/joining/joinGroup'
import { checkPaidJoin } from '../groups/joining/rules'
import { checkUpgrade, upgradedTo } from '../members/memberGroups'
import { Refusal } from '../routing'
import { move } from './ledger'
import { deliverCredit } from './providerTrades'
import type { PacketGoods } from './redpackets'
import { deliverPacket } from './redpackets'
import type { Gift } from './transfers'
import { deliverGift } from './transfers'

interface OrderKind<Goods> {
  /**
   * Delivers the goods within the transaction of the payment: an error rolls the payment back. Effects that can't be
   * rolled back belong in `data.afterCommit`. `payer` and `channel` of the order are set already.
   */
  deliver: (data: Data, order: Order, goods: Goods) => void
  /** the uid of another member whom the payment goes to; 0 for none */
  receiver?: (goods: Goods) => number
  type?: string
  /** a friend may pay it */
  byFriend?: boolean
  /** can be paid with lucky-bag points, one for one yuan */
  byLuckyBag?: boolean
  /** can be paid partly with lucky-bag points, the rest in cash */
  combined?: boolean
  /** pays commissions to the buyer's inviters, team leader and area agent */
  paysCommission?: boolean
  /** can't be paid from any account */
  onlyCash?: boolean
}

const kind = <Goods>(kind: OrderKind<Goods>) => kind

/** an inviter's share of a group's joining fee in percent, unless the group sets its own */
const COMMISSION = 10

/**
 * Everything that can be bought, one entry for each kind of order. The app receives `type`, or else the kind's name, as
 * `setting.type`.
 */
export const orderKinds = {
  /** tops up the member's own balance */
  recharge: kind<null>({
    onlyCash: true,
    deliver: (data, { uid, cents, tid }) => move(data, { account: 'credit2', to: uid, cents, remark: '余额充值', tid }),
  }),

  /** a gift to another member, paid from the account that the order is priced in; the price includes the fee */
  transfer: kind<Gift>({ receiver: ({ to }) => to, deliver: deliverGift }),

  /** membership of a group; the fee goes to its founder and the inviter, and the founder gives flow tickets */
  joingroup: kind<{ gid: number, invitation: Invitation }>({
    byFriend: true,
    byLuckyBag: true,
    deliver(data, { uid, cents, title, tid, channel }, { gid, invitation }) {
      const group = findGroup(data, gid)
      const member = findMember(data, uid)
      if (!group || !member)
        throw new Refusal('群组不存在')
      if (findGroupMember(data, gid, uid))
        throw new Refusal('您已是该群成员')
      checkPaidJoin(data, group, uid)
      // Points are passed on as points, since they must not become money that can be withdrawn.
      const [toInviter, toFounder] = channel === 'network_points' ? [channel, channel] as const : ['credit3', 'credit2'] as const
      const share = activeMember(data, invitation.inviter) ? Math.floor(cents * (group.commission_rate ?? COMMISSION) / 100) : 0
      if (share)
        move(data, { account: toInviter, to: invitation.inviter, cents: share, remark: '邀请进群分佣', tid })
      if (cents > share)
        move(data, { account: toFounder, to: group.uid, cents: cents - share, remark: title, tid })
      if (group.gift_credit1)
        move(data, { account: 'credit1', from: group.uid, to: uid, cents: group.gift_credit1 * 100, remark: '进群赠送', tid })
      joinGroup(data, group, member, invitation)
    },
  }),

  /** an account number that is easy to remember */
  cutenumber: kind<{ id: number }>({
    byLuckyBag: true,
    paysCommission: true,
    deliver(data, { uid }, { id }) {
      const number = data.find(cuteNumbers, { id, uid: 0 })
      const member = findMember(data, uid)
      if (!number || !member)
        throw new Refusal('该靓号已被抢购')
      data.change(cuteNumbers, { id }, { uid })
      changeMember(data, member, { userid: number.numbers })
    },
  }),

  /** extends the tools of a group: material library, points and courses */
  grouptools: kind<{ gid: number, days: number }>({
    deliver(data, _, { gid, days }) {
      const group = findGroup(data, gid)
      if (!group)
        throw new Refusal('群组不存在')
      const from = Math.max(group.tools_until, now())
      data.change(groups, { id: gid }, { tools_until: from + days * DAY })
    },
  }),

  /** the face check of a real-name verification */
  facecheck: kind<null>({
    deliver(data, { uid }) {
      if (!data.change(requiredFaceChecks, { uid, paid: false }, { paid: true }))
        throw new Refusal('无需重复支付')
    },
  }),

  /** money or lucky-bag points for those who open it */
  redpacket: kind<PacketGoods>({ receiver: ({ touid }) => touid, deliver: deliverPacket }),

  /** extends the subscription to the assistant; with both levels, the days of "pro" are used first */
  assistant: kind<{ plan: 'monthly' | 'yearly', level: 'basic' | 'pro', days: number }>({
    paysCommission: true,
    deliver(data, { uid }, { plan, level, days }) {
      const { expires = 0, proUntil = 0 } = data.find(assistants, { uid }) ?? {}
      const longer = (end: number) => Math.max(end, now()) + days * DAY
      data.remove(assistants, { uid })
      data.add(assistants, { uid, plan, expires: longer(expires), proUntil: level === 'pro' ? longer(proUntil) : proUntil })
    },
  }),

  /** shows the buyer's card in advert slots and brings new contacts */
  advert: kind<AdvertGoods>({
    type: 'advertiser_package',
    byFriend: true,
    paysCommission: true,
    deliver: (data, { uid, cents }, goods) => placeAdvert(data, uid, cents, goods),
  }),

  /** flow tickets from a provider's stock */
  providercredit: kind<{ provider: number, amount: number }>({
    receiver: ({ provider }) => provider,
    deliver: (data, { uid, cents, tid }, goods) => deliverCredit(data, { ...goods, uid, cents, tid }),
  }),

  /** a membership */
  upgradevip: kind<{ groupid: number }>({
    byFriend: true,
    byLuckyBag: true,
    combined: true,
    paysCommission: true,
    deliver(data, { uid }, { groupid }) {
      const member = findMember(data, uid)
      if (!member)
        throw new Refusal('用户不存在')
      // The member may have bought a higher one since.
      checkUpgrade(member, groupid)
      changeMember(data, member, upgradedTo(member, groupid))
    },
  }),
}

/** Kinds of orders that pay commissions. */
export const commissionKinds = Object.entries<OrderKind<never>>(orderKinds).flatMap(([name, { paysCommission }]) => paysCommission ? name : [])

export type KindName = keyof typeof orderKinds
export type GoodsOf<Name extends KindName> = Parameters<typeof orderKinds[Name]['deliver']>[2]

/** Throws for stored orders whose kind no longer exists. */
export function kindOf({ kind }: Order): OrderKind<unknown> {
  if (!Object.hasOwn(orderKinds, kind))
    throw new Refusal('该商品已下架')
  return orderKinds[kind as KindName] as OrderKind<unknown>
}
