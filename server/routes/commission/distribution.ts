/*
 * Lists what stands behind a distributor's earnings: invited people, followers, orders, balance
 * movements and withdrawals. The list routes here build a query for the uid of the session, let
 * paged cut out the requested page and turn the rows into display text. Orders, logs, applications
 * and the poster come from shared commission helpers, which get the role passed in where it
 * matters. Money is held in cents and becomes text only in the reply.
 */
import { and, count, desc, eq, inArray, max } from 'drizzle-orm'
import type { FansPage, InvitePage } from '../../../src/page-commission/distribution/distribution.dto'
import { centsText } from '../../../src/shared/money'
import { dayText, fullTime, timeText } from '../../base/dates'
import { applyForRole, applicationFor } from '../../commission/applications'
import { commissionLogs, commissionOrders } from '../../commission/earnedCommissions'
import { posterFor } from '../../commission/poster'
import { movements } from '../../data/accounts'
import { isAdvertiser, spentOnAdverts } from '../../data/advertising'
import type { Member } from '../../data/members'
import { members } from '../../data/members'
import { taskCounts } from '../../data/recommendations'
import { follows } from '../../data/relations'
import { sessions } from '../../data/sessions'
import { withdrawals } from '../../data/withdrawals'
import { isInPool } from '../../discovery/cardPool'
import { isRealNameVerified } from '../../members/identities'
import { rightsOf } from '../../members/memberGroups'
import { paged } from '../../paging'
import type { Routes } from '../../routing'
import { signedIn, whole } from '../../routing'

const PAGE_SIZE = 15

/**
 * For applying, a POST submits the application and any other method returns the form with its
 * current state.
 */
export const routes: Routes = {
  'commission/apply': call => call.method === 'POST' ? applyForRole(call, 'distributor') : applicationFor(call, 'distributor', '申请成为分销商'),
  'commission/sales': call => commissionOrders(call, 'distributor', '分销订单'),
  'commission/logs': call => commissionLogs(call, 'distributor', '分销订单'),
  'commission/qrcode': call => posterFor(call),

  /** The members whom the member has invited, or with `view=2` those whom these have invited. */
  'commission/teams'(call): InvitePage {
    const { data, params } = call
    const { uid } = signedIn(call)
    // Anything but 2 counts as the first level, so a missing or odd view still gives a valid list.
    const view = whole(params.view) === 2 ? 2 : 1
    // The query isn't run here. It is built into the condition below as a subquery, so the uids of
    // the first level are not loaded into memory.
    const direct = data.db.select({ uid: members.uid }).from(members).where(eq(members.inviter, uid))
    // If member 5 invited 8 and 8 invited 12, then 5 sees 8 with view 1 and 12 with view 2. The
    // ban is tested on the listed member, not on the one in between.
    const listed = and(view === 1 ? eq(members.inviter, uid) : inArray(members.inviter, direct), eq(members.banned, false))
    // Takes the start of the newest session as the last login. The maximum over no rows is null,
    // which becomes 0 for timeText. This runs once per listed member, so the page size limits the
    // number of queries.
    const lastLogin = ({ uid }: Member) => timeText(data.db.select({ at: max(sessions.addtime) }).from(sessions).where(eq(sessions.uid, uid)).get()?.at ?? 0)
    // The total and the page use the same condition, so the total tells how many members the pages
    // hold together. Follower counts are independent of the view.
    return {
      title: '我的粉丝',
      view,
      levels: 2,
      total: data.db.select({ count: count() }).from(members).where(listed).get()!.count,
      follow_fans_count: data.count(follows, { fuid: uid }),
      invites: paged(call, data.db.select().from(members).where(listed).orderBy(desc(members.uid)), PAGE_SIZE).list.map(member => ({
        uid: member.uid,
        avatar: member.avatar,
        nickname: member.nickname,
        realname_verified: isRealNameVerified(data, member.uid),
        in_cardpool: isInPool(data, member.uid),
        cardpool_uncompleted: taskCounts(data, member.uid).task_pending_count,
        is_advertiser: isAdvertiser(data, member.uid),
        advertiser_amount: centsText(spentOnAdverts(data, member.uid)),
        member_level_title: rightsOf(member).title,
        last_login: lastLogin(member),
        regtime: dayText(member.regtime),
      })),
    }
  },

  'commission/globalFans'(call): FansPage {
    const { uid } = signedIn(call)
    // In follows, uid is the follower and fuid the one followed, so this finds the member's
    // followers. Ordering by the id of the follow row puts the latest follower first, regardless
    // of when they registered.
    const query = call.data.db.select({ member: members }).from(follows).innerJoin(members, eq(members.uid, follows.uid))
      .where(eq(follows.fuid, uid)).orderBy(desc(follows.id))
    const { list, page, has_more } = paged(call, query, PAGE_SIZE)
    // The page expects a boolean, while paged reports has_more as a number. The uid inside the map
    // is the follower's and hides the member's own.
    return { page, loadmore: has_more === 1, fans: list.map(({ member: { uid, avatar, nickname, regtime } }) => ({ uid, avatar, nickname, regtime: dayText(regtime) })) }
  },

  'commission/creditlogs'(call) {
    const { uid } = signedIn(call)
    // The movements of all accounts share one table; credit3 is the one that holds commission, so
    // without this condition other balances would appear in the list.
    const query = call.data.db.select().from(movements).where(and(eq(movements.uid, uid), eq(movements.account, 'credit3'))).orderBy(desc(movements.id))
    return { title: '佣金明细', logs: paged(call, query, PAGE_SIZE).list.map(({ id, remark, cents, addtime }) => ({ id, remark, num: centsText(cents), datetime: fullTime(addtime) })) }
  },

  'commission/withdrawlogs'(call) {
    const { uid } = signedIn(call)
    const query = call.data.db.select().from(withdrawals).where(and(eq(withdrawals.uid, uid), eq(withdrawals.account, 'credit3'))).orderBy(desc(withdrawals.id))
    // A withdrawal without a remark of its own is shown under a general title. The status goes out
    // unchanged as status_enum, so its meaning is left to the page.
    return { title: '佣金提现记录', logs: paged(call, query, PAGE_SIZE).list.map(({ id, remark, cents, status, addtime }) => ({ id, remark: remark || '佣金提现', num: centsText(cents), status_enum: status, createtime: fullTime(addtime) })) }
  },

  /** Commissions in flow tickets. */
  'credit/credit1CommissionList'(call) {
    // Works on a copy of the call with view set to 1, so a view sent by the client has no effect
    // here and the original call stays untouched.
    const { orders } = commissionOrders({ ...call, params: { ...call.params, view: 1 } }, 'distributor', '')
    // Reshapes the order rows for a plainer list: the id and amount come from the commission entry
    // inside each order, and the order's summary serves as the remark.
    return { title: '流量主收益列表', data: orders.map(({ commissionlog, summary, createtime }) => ({ id: commissionlog.id, remark: summary, num: commissionlog.commission, createtime })) }
  },
}
