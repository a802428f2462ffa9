import { randomInt } from 'node:crypto'
import type { Data } from '../base/database'
import { drawChances } from '../data/redpackets'
import { isTeenager } from '../members/teenagerMode'
import { Refusal } from '../routing'
import { move } from './ledger'

/** The largest lucky bag, in hundredths of a point. */
const MAX_CENTS = 200

/** How often the member can still draw a lucky bag; undefined in teenager mode. */
export const chancesOf = (data: Data, uid: number) => isTeenager(data, uid) ? undefined : data.find(drawChances, { uid })?.chances

/** Uses one of the member's draws. Returns the points won, in hundredths, and the remaining draws. */
export function drawLuckyBag(data: Data, uid: number) {
  const chances = (data.find(drawChances, { uid })?.chances ?? 0) - 1
  if (chances < 0)
    throw new Refusal('福袋已全部拆完')
  const cents = randomInt(1, MAX_CENTS + 1)
  data.change(drawChances, { uid }, { chances })
  move(data, { account: 'network_points', to: uid, cents, remark: '拆福袋' })
  return { cents, chances }
}
