import { passcodes } from '../data/passcodes'
import type { Call } from '../routing'
import { Refusal } from '../routing'
import { FailedAttempts } from '../signIn/failedAttempts'
import { move } from './ledger'

/** Adds the amount of a prepaid card to the balance. Each card works once. */
export function redeemCard({ data, use, address }: Call, uid: number, code: string) {
  const succeed = use(FailedAttempts).begin(`passcode ${uid}`, address)
  const card = data.find(passcodes, { code })
  // The phone repeats the request when the reply to the first one got lost.
  if (card?.usedBy === uid)
    throw new Refusal('该卡密已充值到您的余额')
  if (!card || card.usedBy)
    throw new Refusal('卡密无效或已被使用')
  succeed()
  data.change(passcodes, { code }, { usedBy: uid })
  move(data, { account: 'credit2', to: uid, cents: card.cents, remark: '卡密充值' })
}
