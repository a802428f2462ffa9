import type { WithdrawalData } from './withdrawal.dto'

/** An account to withdraw from, with the texts of its page. */
export interface WithdrawalKind {
  route: string
  title: string
  available: string
  least: string
  most: string
  /** The amount has to be a multiple of it. */
  step?: number
  /** The amount that the member receives after the fees. */
  arrival: (entry: string, setting: Pick<WithdrawalData['setting'], 'fee' | 'perFee'>) => string
}

export const balanceWithdrawal: WithdrawalKind = {
  route: 'credit/cash',
  title: '申请提现',
  available: '可提现余额',
  least: '最低提现金额',
  most: '最高提现金额',
  step: 10,
  arrival(entry, { fee, perFee }) {
    const amount = Number(entry)
    if (amount <= 0)
      return '0'
    const rest = amount - amount * fee / 100 - perFee
    return rest > 0 ? rest.toFixed(2) : '0.00'
  },
}

export const commissionWithdrawal: WithdrawalKind = {
  route: 'credit/commission',
  title: '佣金提现',
  available: '可提现佣金',
  least: '最低提现佣金',
  most: '最高提现佣金',
  arrival(entry, { fee }) {
    const amount = Number(entry) || 0
    return String(amount - amount * fee / 100)
  },
}
