/*
 * Lists a signed-in advertiser's purchases, dividends and exposure orders in pages of PAGE_SIZE.
 * Each handler gives paged a query for the member's uid and reshapes the rows for display, with
 * amounts as text and states as labels. The totals come from outside the page's rows, so they
 * don't depend on which page is shown.
 */
import { desc, eq } from 'drizzle-orm'
import type { DividendPage, ExposureOrderPage, PurchasedPage } from '../../../src/page-advertiser/advertiser.dto'
import { centsText } from '../../../src/shared/money'
import { exposureOrders, exposureRow, incomeOf } from '../../advertising/advertIncome'
import { minuteText } from '../../base/dates'
import { adverts, dividends } from '../../data/advertising'
import { paged } from '../../paging'
import type { Routes } from '../../routing'
import { signedIn } from '../../routing'

const PAGE_SIZE = 15

export const routes: Routes = {
  'advertiser/logs'(call): PurchasedPage {
    const { uid } = signedIn(call)
    // Adverts with the same addtime are ordered by id; otherwise they could change places between
    // two pages.
    const { list } = paged(call, call.data.db.select().from(adverts).where(eq(adverts.uid, uid)).orderBy(desc(adverts.addtime), desc(adverts.id)), PAGE_SIZE)
    // An advert with 400 of 1000 exposures shown is still running, and at 1000 it is done.
    // fans_num is the number of leads bought, actual_fans_num the number found.
    return {
      title: '已购套餐',
      logs: list.map(({ id, name, cents, exposure, shown, leads, found, addtime }) => ({
        id,
        summary: name,
        datetime: minuteText(addtime),
        status_text: shown < exposure ? '投放中' : '已完成',
        actual_fans_num: found,
        fans_num: leads,
        amount: centsText(cents),
      })),
    }
  },

  'advertiser/dividendRecords'(call): DividendPage {
    const { uid } = signedIn(call)
    const { list, pagesize } = paged(call, call.data.db.select().from(dividends).where(eq(dividends.uid, uid)).orderBy(desc(dividends.id)), PAGE_SIZE)
    // Adds up whole cents and divides once at the end, so 1999 and 501 give 25 without rounding
    // errors on the way. The Boolean call is needed because claimed holds a time, as its use with
    // minuteText shows, and not a flag.
    const total = (isClaimed: boolean) => call.data.rows(dividends, { uid }).filter(({ claimed }) => Boolean(claimed) === isClaimed).reduce((sum, { cents }) => sum + cents, 0) / 100
    return {
      list: list.map(({ id, day, group_key, cents, claimed }) => ({
        id,
        settle_date: day,
        group_key,
        status: claimed ? 1 : 0,
        status_text: claimed ? '已领取' : '待领取',
        claimed_at_text: minuteText(claimed),
        amount: centsText(cents),
      })),
      pagesize,
      total_claimed: total(true),
      total_pending: total(false),
    }
  },

  'advertiser/exposureOrders'(call): ExposureOrderPage {
    const { uid } = signedIn(call)
    const { list, pagesize } = paged(call, exposureOrders(call.data, uid), PAGE_SIZE)
    // Only the team's share of the income is reported as commission here.
    const { today_team_commission, total_team_commission } = incomeOf(call.data, uid)
    return { list: list.map(exposureRow), pagesize, today_commission: today_team_commission, total_commission: total_team_commission }
  },
}
