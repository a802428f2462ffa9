/*
 * Turns a member's incoming credit1 into days of advertising once they have signed up for it.
 * Signing creates a contract row, and a listener on the ledger's income then adds up what comes
 * in, pays for placements and extends the end date on that row. The status and the list of
 * advertised members only read what the listener has written.
 */
import { and, desc, eq, gt } from 'drizzle-orm'
import type { AutoPlaceStatus } from '../../src/page-advertiser/advertiser.dto'
import type { AutoPlaceOffer } from '../../src/page-member/signin/signin.dto'
import type { Data } from '../base/database'
import { DAY, minuteText, now } from '../base/dates'
import { balanceOf, movements } from '../data/accounts'
import { activeMember } from '../data/members'
import { placements } from '../data/rewards'
import { siteOf } from '../data/site'
import { checkMayPay, isTeenager } from '../members/teenagerMode'
import { move, onIncome } from '../money/ledger'

/**
 * In cents, like the ledger; the app is shown 100.
 */
const THRESHOLD = 10_000
const MAX_TIMES = 3
const REMARK = '自动投放广告'
const EXPECTED_CONTACTS = 30

export function placementOffer(data: Data, uid: number): AutoPlaceOffer {
  return {
    available: siteOf(data).adverts && !isTeenager(data, uid),
    signed: data.count(placements, { uid }) > 0,
    threshold: THRESHOLD / 100,
    max_times: MAX_TIMES,
    expected_contacts: EXPECTED_CONTACTS,
  }
}

/** Signs the contract for automatic placement; idempotent. */
export function signPlacement(data: Data, uid: number) {
  checkMayPay(data, uid)
  data.db.insert(placements).values({ uid }).onConflictDoNothing().run()
}

/** Whether the member's card can be advertised now. Otherwise no placement is bought. */
const isShown = (data: Data, uid: number) => siteOf(data).adverts && activeMember(data, uid) !== undefined && !isTeenager(data, uid)

// Buys further days of advertising from incoming flow tickets.
onIncome((data, { uid, account, cents }) => {
  const contract = account === 'credit1' && data.find(placements, { uid })
  // Income that arrives while the card can't be shown, or after the third placement, is not added
  // to the progress and isn't made up for later.
  if (!contract || contract.times >= MAX_TIMES || !isShown(data, uid))
    return
  let { earned, times, until } = contract
  earned += cents
  // One large income can buy several days: 4,000 earned before plus 17,000 now pays for two
  // placements and leaves 1,000. If the balance has been spent elsewhere, the loop stops and the
  // progress waits for the next income.
  while (earned >= THRESHOLD && times < MAX_TIMES && balanceOf(data, uid, 'credit1') >= THRESHOLD) {
    move(data, { account: 'credit1', from: uid, cents: THRESHOLD, remark: REMARK })
    earned -= THRESHOLD
    times++
    // Extends a placement that is still running, and starts from now if the last one has run out,
    // so no paid time lies in the past.
    until = Math.max(now(), until) + DAY
  }
  // Saved even when nothing was bought, since the progress has to last until the next income.
  data.change(placements, { uid }, { earned, times, until })
})

/** The progress towards the next placement, and the cost of the latest ones. */
export function placementStatus(data: Data, uid: number): AutoPlaceStatus {
  const contract = data.find(placements, { uid })
  // The remark is what identifies these payments, so changing its text would hide the earlier ones
  // from this list. Payments are stored as negative amounts, hence the sign change for the cost.
  const paid = data.db.select().from(movements).where(and(eq(movements.uid, uid), eq(movements.account, 'credit1'), eq(movements.remark, REMARK)))
    .orderBy(desc(movements.id)).limit(3).all()
  return {
    enabled: contract !== undefined,
    threshold: THRESHOLD / 100,
    max_times: MAX_TIMES,
    used_times: contract?.times ?? 0,
    balance: balanceOf(data, uid, 'credit1') / 100,
    progress_current: (contract?.earned ?? 0) / 100,
    progress_target: THRESHOLD / 100,
    package_name: '自动投放',
    recent_logs: paid.map(({ cents, addtime }) => ({ cost: -cents / 100, created_at_text: minuteText(addtime) })),
  }
}

/** Uids of members whose card is being advertised. */
export const placedMembers = ({ db }: Data) => db.select({ uid: placements.uid }).from(placements).where(gt(placements.until, now())).all().map(({ uid }) => uid)
