/*
 * Lists a member's contributions for the detail page, either those from their team or their own.
 * The same condition serves the page and the total, so both count the same rows. Each row is then
 * given its settlement state and the fields of its kind.
 */
import { and, count, desc, eq, ne } from 'drizzle-orm'
import type { ContributionPage } from '../../src/page-member/adv-detail/advDetail.dto'
import { minuteText, startOfDay } from '../base/dates'
import { contributions } from '../data/contributions'
import { findMember } from '../data/members'
import { paged } from '../paging'
import type { Call } from '../routing'
import { whole } from '../routing'

const PAGE_SIZE = 15
const TEAM = 2

/** A page of a member's points, the newest first. Points are settled at the end of their day unless they are frozen. */
export function contributionRows(call: Call, uid: number): ContributionPage {
  const { data, params } = call
  // Any type other than 2 shows the member's own points, from videos as well as from staying.
  const kind = whole(params.type) === TEAM ? eq(contributions.kind, 'team') : ne(contributions.kind, 'team')
  const where = and(eq(contributions.uid, uid), kind)
  // The id decides between rows of the same second, so that the order is stable from page to page.
  const query = data.db.select().from(contributions).where(where).orderBy(desc(contributions.addtime), desc(contributions.id)).$dynamic()
  const { list, pagesize } = paged(call, query, PAGE_SIZE)
  return {
    list: list.map(({ id, kind, points, from, video, frozen, addtime }) => {
      // Hour 24 is the next local midnight: points from 14:30 on the 3rd settle at 00:00 on the
      // 4th.
      const settled = new Date(addtime * 1000).setHours(24, 0, 0, 0) / 1000
      const isSettled = !frozen && addtime < startOfDay()
      // For team rows, `video` is the number of videos that the inviter has to reach; `is_lock` is
      // 0 while the points are frozen and 1 afterwards.
      const whose = kind === 'team'
        ? { from_uid: from, from_nickname: findMember(data, from)?.nickname, task_layer: video, is_lock: Number(!frozen) }
        : { detail_text: kind === 'stay' ? '停留红包' : '', day_ad_index: video }
      return { id, value_num: points, create_time: minuteText(addtime), is_check: Number(isSettled), settle_time: isSettled ? minuteText(settled) : '', ...whose }
    }),
    pagesize,
    total: data.db.select({ count: count() }).from(contributions).where(where).get()!.count,
  }
}
