/*
 * Shows the member's wallet, exchanges balance into two kinds of points, and lists the movements
 * of one account. The accounts share one set of names, accountNames, which supplies the labels and
 * also decides which account names a request may use. Amounts are kept in cents or the account's
 * own unit and become text through amountText.
 */
import { and, desc, eq, getTableColumns, lt } from 'drizzle-orm'
import type { WalletData } from '../../../src/page-credit/index/credit.dto'
import type { FundsLog } from '../../../src/page-credit/record/creditRecord.dto'
import { toCents } from '../../../src/shared/money'
import { fullTime } from '../../base/dates'
import type { Account } from '../../data/accounts'
import { accountNames, amountText, balanceOf, movements } from '../../data/accounts'
import { members } from '../../data/members'
import { withdrawals } from '../../data/withdrawals'
import { memberGroupOf, isVip } from '../../members/memberGroups'
import { exchangeBalance, exchangeRates } from '../../money/balanceExchange'
import { hasPayPassword } from '../../money/payPassword'
import { balanceTerms, commissionTerms } from '../../money/withdrawals'
import { paged } from '../../paging'
import type { Call, Routes } from '../../routing'
import { Refusal, signedIn, success, text } from '../../routing'

const PAGE_SIZE = 15

const ledgerOf = (account: Account) => `credit/record?op=${account}`

function wallet(call: Call): WalletData {
  const { data } = call
  const member = signedIn(call)
  const { uid, nickname, avatar } = member
  // The account is needed twice, to find the balance and to format it, since amountText depends on
  // the account.
  const balance = (account: Account) => amountText(account, balanceOf(data, uid, account))
  return {
    title: '我的钱包',
    credit: { switch: true, name: accountNames.credit1, proportion: exchangeRates.credit1 },
    networkPoints: { switch: true, name: accountNames.network_points, url: ledgerOf('network_points'), proportion: exchangeRates.network_points },
    switchs: {
      recharge: true,
      cash: true,
      commission: true,
      exchange: true,
      exchangeNetworkPoints: true,
      vip: true,
      minCash: balanceTerms.min / 100,
      minCommission: commissionTerms.min / 100,
    },
    texts: { recharge: '余额充值', cash: '余额提现', exchange: '兑换', exchangeNetworkPoints: `兑换${accountNames.network_points}`, balance: accountNames.credit2, commission: '佣金提现' },
    leveltext: isVip(member) ? '尊享会员权益' : '升级会员，享更多权益',
    payPassword: hasPayPassword(data, member),
    urls: { recharge: 'credit/recharge', credit2: ledgerOf('credit2'), credit1: ledgerOf('credit1') },
    userinfo: {
      uid,
      nickname,
      avatar,
      group: { title: memberGroupOf(member).title },
      credit1: balance('credit1'),
      credit2: balance('credit2'),
      credit3: balance('credit3'),
      network_points: balance('network_points'),
      close_withdrawal: false,
    },
  }
}

/**
 * Builds one handler for each target account. An amount that cannot be read is passed on as 0, so
 * exchangeBalance has to deal with that value.
 */
const exchangeInto = (account: 'credit1' | 'network_points') => (call: Call) => {
  exchangeBalance(call.data, signedIn(call).uid, account, toCents(text(call.params.amount)) ?? 0)
  return success('兑换成功')
}

/**
 * Looks at own keys only, since a plain `in` test would also accept inherited names such as
 * 'toString'.
 */
const isAccount = (name: string): name is Account => Object.hasOwn(accountNames, name)

function ledger(call: Call): FundsLog {
  const { uid } = signedIn(call)
  // Without an account the ledger shows credit2.
  const op = text(call.params.op) || 'credit2'
  if (!isAccount(op))
    throw new Refusal('账户不存在')
  // A refund has the number of its withdrawal, too, but is none itself.
  const isWithdrawal = and(eq(withdrawals.tid, movements.tid), lt(movements.cents, 0))
  // Both joins are left joins, so movements without a withdrawal or a related member stay in the
  // list with null in those columns.
  const { list } = paged(call, call.data.db.select({ ...getTableColumns(movements), status: withdrawals.status, note: withdrawals.note, invited: members.nickname })
    .from(movements).leftJoin(withdrawals, isWithdrawal).leftJoin(members, eq(members.uid, movements.about)).where(and(eq(movements.uid, uid), eq(movements.account, op))).orderBy(desc(movements.id)), PAGE_SIZE)
  return {
    title: '资金明细',
    op,
    ops: accountNames,
    logs: list.map(({ id, remark, cents, addtime, status, note, invited }) => ({
      id,
      remark,
      num: amountText(op, cents),
      createdate: fullTime(addtime),
      is_frozen_pending: false,
      invite_nickname: invited ?? '',
      audit_remark: note ?? '',
      ...status && { status_enum: status },
    })),
  }
}

export const routes: Routes = {
  credit: wallet,
  'credit/exchange': exchangeInto('credit1'),
  'credit/exchangeNetworkPoints': exchangeInto('network_points'),
  'credit/record': ledger,
}
