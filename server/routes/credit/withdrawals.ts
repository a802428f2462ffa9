/*
 * Handles withdrawals from the balance and of commissions, and lists past ones. Both routes run
 * the same functions and differ only in the terms they pass, so a new rule for one of them belongs
 * in those terms.
 */
import { and, desc, eq } from 'drizzle-orm'
import type { WithdrawalLog } from '../../../src/page-credit/cashlogs/cashlogs.dto'
import { centsText } from '../../../src/shared/money'
import { fullTime } from '../../base/dates'
import { withdrawals } from '../../data/withdrawals'
import { balanceTerms, commissionTerms, withdraw, withdrawalPage } from '../../money/withdrawals'
import { paged } from '../../paging'
import type { Routes } from '../../routing'
import { signedIn } from '../../routing'

const PAGE_SIZE = 15

export const routes: Routes = {
  'credit/cash': async call => call.method === 'GET' ? withdrawalPage(call, balanceTerms) : withdraw(call, balanceTerms),
  'credit/commission': async call => call.method === 'GET' ? withdrawalPage(call, commissionTerms) : withdraw(call, commissionTerms),

  'credit/cashlogs'(call): WithdrawalLog {
    // Only withdrawals from credit2 are listed; those from another account do not appear here.
    const own = and(eq(withdrawals.uid, signedIn(call).uid), eq(withdrawals.account, 'credit2'))
    // The same PAGE_SIZE cuts the page and is reported to the phone below, so the two must stay
    // one constant.
    const { list } = paged(call, call.data.db.select().from(withdrawals).where(own).orderBy(desc(withdrawals.id)), PAGE_SIZE)
    return {
      title: '我的提现记录',
      pageSize: PAGE_SIZE,
      logs: list.map(({ id, cents, actual, method, remark, note, status, addtime }) => ({
        id,
        amount: centsText(cents),
        actual: centsText(actual),
        method,
        user_remark: remark,
        audit_remark: note,
        status_enum: status,
        createtime: fullTime(addtime),
      })),
    }
  },
}
