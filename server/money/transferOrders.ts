import type { TransferData, TransferMode } from '../../src/page-credit/transfer/transfer.dto'
import { feeOf, toCents } from '../../src/shared/money'
import type { Account } from '../data/accounts'
import { accountNames, balanceOf } from '../data/accounts'
import type { Member } from '../data/members'
import { activeMember } from '../data/members'
import { findFriendship } from '../data/relations'
import type { Call } from '../routing'
import { Refusal, text, whole } from '../routing'
import { createOrder } from './orders'
import { checkTicketsLeft, giftText, ticketsLeft } from './transfers'

const MAX_REMARK_LENGTH = 100

/** The accounts from which members can transfer, with the fee in percent. */
const transferModes: Record<TransferMode, { account: Account, fee: number }> = {
  credit2: { account: 'credit2', fee: 0 },
  credit1: { account: 'credit1', fee: 5 },
  netpoints: { account: 'network_points', fee: 5 },
}

/** The member to whom a call transfers. */
export function receiverOf({ data, params }: Call, me: Member): Member {
  const member = activeMember(data, whole(params.uid))
  if (!member)
    throw new Refusal('用户不存在', { redirect: '' })
  if (member.uid === me.uid)
    throw new Refusal('不能转赠给自己', { redirect: '' })
  return member
}

export function transferPage({ data }: Call, me: Member, { uid, nickname, avatar }: Member): TransferData {
  const left = ticketsLeft(data, me)
  return {
    title: '转账',
    member: { uid, nickname, avatar },
    isfriend: findFriendship(data, me.uid, uid) !== undefined,
    creditname: accountNames.credit1,
    transfer1: true,
    credit1transfercashfee: transferModes.credit1.fee,
    credit2transfercashfee: transferModes.credit2.fee,
    netpointsTransfer: true,
    netpointsname: accountNames.network_points,
    netpointsTransferCashfee: transferModes.netpoints.fee,
    transferRequireRealname: false,
    realnameVerified: false,
    outflow_unlimited: left === undefined,
    outflow_remaining: left === undefined ? 0 : Math.floor(left / 100),
  }
}

/** A checkbox sends 1 or the list of the checked values. */
const isTicked = (value: unknown) => Array.isArray(value) ? value.includes('1') : whole(value) === 1

/** Creates the order for a transfer, which takes place once it is paid. Returns its number. */
export function orderTransfer({ data, params }: Call, me: Member, receiver: Member): string {
  const mode = text(params.mode)
  if (!Object.hasOwn(transferModes, mode))
    throw new Refusal('暂不支持此转赠类型')
  const { account, fee } = transferModes[mode as TransferMode]
  const cents = toCents(text(params.amount)) ?? 0
  if (cents <= 0 || (mode === 'credit1' && cents % 100))
    throw new Refusal('请输入正确的转赠金额')
  const total = cents + feeOf(cents, fee)
  // A money transfer can also be paid through a payment provider, so the balance may be too low for it.
  if (account !== 'credit2' && balanceOf(data, me.uid, account) < total)
    throw new Refusal(`您的${accountNames[account]}不足`)
  if (account === 'credit1')
    checkTicketsLeft((ticketsLeft(data, me) ?? cents) - cents)
  const remark = text(params.remark).slice(0, MAX_REMARK_LENGTH)
  return createOrder(data, {
    uid: me.uid,
    kind: 'transfer',
    goods: { to: receiver.uid, cents, remark, makefriend: isTicked(params.makefriend) },
    title: `转赠给${receiver.nickname}`,
    summary: `对方实收 ${giftText(account, cents)}`,
    cover: receiver.avatar,
    account,
    cents: total,
  }).tid
}
