import type { SigninPageData } from '../../src/page-member/signin/signin.dto'
import type { Data } from '../base/database'
import { dayText, now, yesterday } from '../base/dates'
import { accountNames } from '../data/accounts'
import { dailyCheckIns } from '../data/rewards'
import { isTeenager } from '../members/teenagerMode'
import { move } from '../money/ledger'

/** reward of the first day, increase for each consecutive day, and maximum, in hundredths of a flow ticket */
const FIRST_CENTS = 1000
const MORE_CENTS = 200
const MAX_CENTS = 2000

/** bonus by the number of consecutive days */
const extras = new Map([[7, 5000], [30, 20_000]])

const centsFor = (run: number) => Math.min(MAX_CENTS, FIRST_CENTS + (run - 1) * MORE_CENTS) + (extras.get(run) ?? 0)

/** Checks the member in for today and pays the reward. Idempotent. Members in teenager mode get no reward. */
export function checkIn(data: Data, uid: number): SigninPageData['sign'] {
  const day = dayText(now())
  let today = data.find(dailyCheckIns, { uid, day })
  if (!today && isTeenager(data, uid))
    return { today_credit: 0, tomorrow_credit: 0, continuous_days: 0, unit: accountNames.credit1 }
  if (!today) {
    const run = (data.find(dailyCheckIns, { uid, day: yesterday() })?.run ?? 0) + 1
    today = data.add(dailyCheckIns, { uid, day, run, cents: centsFor(run) })
    move(data, { account: 'credit1', to: uid, cents: today.cents, remark: '每日签到奖励' })
  }
  return {
    today_credit: today.cents / 100,
    tomorrow_credit: centsFor(today.run + 1) / 100,
    continuous_days: today.run,
    unit: accountNames.credit1,
  }
}

export const benefits = [...extras].map(([day, cents]) => ({ day, text: `${cents / 100} ${accountNames.credit1}` }))
