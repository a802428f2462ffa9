import type { AdvertGoods } from '../advertising/advertPackages'
import type { Data } from '../base/database'
import type { Order } from '../data/credit'
import type { Invitation } from '../groups/invitations'
import type { PacketGoods } from './redpackets'
import type { Gift } from './transfers'
import { placeAdvert } from '../advertising/advertPackages'
import { now } from '../base/dates'
import { assistants } from '../data/assistant'
import { move } from '../data/credit'
import { cuteNumbers } from '../data/cuteNumbers'
import { findGroup, findGroupMember, groups } from '../data/groups'
import { faceDuties } from '../data/identities'
import { activeMember, changeMember, findMember } from '../data/members'
import { checkPaidJoin, joinGroup } from '../groups/membership'
import { checkUpgrade, upgradedTo } from '../members/memberGroups'
import { Refusal } from '../routing'
import { deliverCredit } from './providerTrades'
import { deliverPacket } from './redpackets'
import { deliverGift } from './transfers'

interface OrderKind<Goods> {
  /**
   * Brings what was bought. It runs within the payment: what it throws takes the payment back, and what must not be
   * taken back waits for `data.afterCommit`. The order says who pays it, and from where.
   */
  deliver: (data: Data, order: Order, goods: Goods) => void
  type?: string
  /** a friend may pay it */
  byFriend?: boolean
  /** lucky-bag points pay it too, one for one yuan */
  byLuckyBag?: boolean
  /** also partly, the rest in cash */
  combined?: boolean
  /** what it brings in is shared with who has invited the buyer, and who leads or serves them */
  paysCommission?: boolean
  /** only money from outside pays it */
  onlyCash?: boolean
}

const kind = <Goods>(kind: OrderKind<Goods>) => kind

/** What an inviter gets of a fee unless the group says otherwise, in percent. */
const COMMISSION = 10

/** What can be bought, one entry a kind. The app knows the kind, or what `type` calls it, as `setting.type` of the order. */
export const orderKinds = {
  /** money for the own balance */
  recharge: kind<null>({
    onlyCash: true,
    deliver: (data, { uid, cents, tid }) => move(data, { account: 'credit2', to: uid, cents, remark: '余额充值', tid }),
  }),

  /** a gift, in the account that the order is priced in; what it costs more is the fee */
  transfer: kind<Gift>({ deliver: deliverGift }),

  /** a place in a group; its founder gets the money, without the inviter's share, and gives flow tickets */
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
      // Points stay points: they can't be withdrawn.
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

  /** material library, points and courses of a group, for some more days */
  grouptools: kind<{ gid: number, days: number }>({
    deliver(data, _, { gid, days }) {
      const group = findGroup(data, gid)
      if (!group)
        throw new Refusal('群组不存在')
      const from = Math.max(group.tools_until, now())
      data.change(groups, { id: gid }, { tools_until: from + days * 86_400 })
    },
  }),

  /** the next look at a face that must be seen */
  facecheck: kind<null>({
    deliver(data, { uid }) {
      if (!data.change(faceDuties, { uid, paid: false }, { paid: true }))
        throw new Refusal('无需重复支付')
    },
  }),

  /** money or lucky-bag points for whoever opens it */
  redpacket: kind<PacketGoods>({ deliver: deliverPacket }),

  /** an assistant for some more days; those of the better one come first, and none of either is lost */
  assistant: kind<{ plan: 'monthly' | 'yearly', level: 'basic' | 'pro', days: number }>({
    paysCommission: true,
    deliver(data, { uid }, { plan, level, days }) {
      const { expires = 0, proUntil = 0 } = data.find(assistants, { uid }) ?? {}
      const longer = (end: number) => Math.max(end, now()) + days * 86_400
      data.remove(assistants, { uid })
      data.add(assistants, { uid, plan, expires: longer(expires), proUntil: level === 'pro' ? longer(proUntil) : proUntil })
    },
  }),

  /** the buyer's card in the advert slots, and new contacts */
  advert: kind<AdvertGoods>({
    type: 'advertiser_package',
    byFriend: true,
    paysCommission: true,
    deliver: (data, { uid, cents }, goods) => placeAdvert(data, uid, cents, goods),
  }),

  /** credit out of a provider's stock */
  providercredit: kind<{ provider: number, amount: number }>({
    deliver: (data, { uid, cents, tid }, goods) => deliverCredit(data, { ...goods, uid, cents, tid }),
  }),

  /** a higher group of members */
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

/** What commissions are paid on. */
export const commissionKinds = Object.entries<OrderKind<never>>(orderKinds).flatMap(([name, { paysCommission }]) => paysCommission ? name : [])

export type KindName = keyof typeof orderKinds
export type GoodsOf<Name extends KindName> = Parameters<typeof orderKinds[Name]['deliver']>[2]

/** Orders of an older version may have a kind that is gone. */
export function kindOf({ kind }: Order): OrderKind<unknown> {
  if (!Object.hasOwn(orderKinds, kind))
    throw new Refusal('该商品已下架')
  return orderKinds[kind as KindName] as OrderKind<unknown>
}
