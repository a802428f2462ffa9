/*
 * Leads a reward task from the claim to the payment. A row starts as claimed, becomes submitted
 * with its screenshots, and ends as rewarded or goes to rejected, from where new screenshots bring
 * it back to submitted. Reviews by the advertiser and overdue proofs share `approveProof`, the one
 * place that pays. Whether a task is on offer follows from the adverts' contacts minus the rows in
 * progress, so both tables have to change together on approval.
 */
import { and, eq, gt, gte, lt, sql, sum } from 'drizzle-orm'
import type { AddRewardOrder } from '../../src/page-advertiser/advertiser.dto'
import { kinds } from '../../src/shared/chat'
import { attachmentUrl } from '../base/addresses'
import type { Data } from '../base/database'
import { minuteText, now, startOfDay } from '../base/dates'
import { notify } from '../chat/messages'
import { addRewards, adverts, rewardStates } from '../data/advertising'
import { cardMessage } from '../data/cardMessage'
import { contactPermissions } from '../data/contacts'
import type { Member } from '../data/members'
import { findMember, isActive } from '../data/members'
import { siteOf } from '../data/site'
import { isVip } from '../members/memberGroups'
import { move } from '../money/ledger'
import { Refusal } from '../routing'

/*
 * Members who add an advertiser in WeChat, and prove it with a screenshot, are rewarded with flow tickets. Each advert
 * includes a number of new contacts (`leads`). Those that the server didn't find itself are offered as these tasks.
 */

type Task = typeof addRewards.$inferSelect

/** flow tickets for one task */
export const TICKETS_PER_TASK = 20
/** tasks that a member may claim in a day */
export const MAX_CLAIMS_PER_DAY = 5
/** seconds after which a proof that the advertiser hasn't reviewed is approved */
const REVIEW_PERIOD = 48 * 3600
const MAX_REASON_LENGTH = 200

const labels: Record<number, string> = { [rewardStates.claimed]: '待上传', [rewardStates.submitted]: '待审核', [rewardStates.rewarded]: '已发放', [rewardStates.rejected]: '已驳回' }

const countOf = (data: Data, advertiser: number, status: number) => data.count(addRewards, { advertiser, status })

export function leadsOf(data: Data, uid: number) {
  const bought = data.db.select({ leads: sum(adverts.leads).mapWith(Number), found: sum(adverts.found).mapWith(Number) }).from(adverts).where(eq(adverts.uid, uid)).get()
  // A sum over no adverts is null in SQL and counts as 0 here.
  const total_leads = bought?.leads ?? 0
  const used_leads = bought?.found ?? 0
  // Adverts with 5 and 20 leads, of which 5 and 3 are found, leave 25 - 8 = 17.
  return { total_leads, used_leads, remaining: total_leads - used_leads, pending: countOf(data, uid, rewardStates.submitted) }
}

/** Whether the advertiser has a task left: tasks in progress are reserved for their members. */
function hasFreeTask(data: Data, uid: number): boolean {
  const { claimed, submitted, rejected } = rewardStates
  // Rejected tasks stay reserved because their members may submit again. Rewarded ones are left
  // out: `approveProof` has already counted them in `found`, and they would be subtracted twice.
  // With 3 remaining and 2 in progress, one more can be claimed.
  const inProgress = countOf(data, uid, claimed) + countOf(data, uid, submitted) + countOf(data, uid, rejected)
  return leadsOf(data, uid).remaining > inProgress
}

/**
 * Takes no account of the status, so a finished task also keeps the member from getting a second
 * one with the same advertiser.
 */
export const findTask = (data: Data, uid: number, advertiser: number) => data.find(addRewards, { uid, advertiser })

export const offersReward = (data: Data, viewer: number, advertiser: Member) =>
  advertiser.uid !== viewer && advertiser.wechat_qrcode !== '' && isActive(advertiser) && !findTask(data, viewer, advertiser.uid) && hasFreeTask(data, advertiser.uid)

/**
 * Goes by the time of the claim, whatever became of the task since. Tasks already rewarded or
 * rejected today still use up the limit.
 */
export const claimedToday = ({ db }: Data, uid: number) =>
  db.select({ count: sql<number>`count(*)` }).from(addRewards).where(and(eq(addRewards.uid, uid), gte(addRewards.addtime, startOfDay()))).get()!.count

export function claimTask(data: Data, me: Member, advertiser: Member) {
  // The phone repeats the request when the reply to the first one got lost.
  if (findTask(data, me.uid, advertiser.uid))
    return
  // Checked again at the claim, since the last free task may have gone after the card was shown.
  if (!offersReward(data, me.uid, advertiser))
    throw new Refusal('该广告主暂无添加任务')
  if (claimedToday(data, me.uid) >= MAX_CLAIMS_PER_DAY)
    throw new Refusal('今日添加次数已用完，明天再来')
  // Stores the tickets in the row, so a later change of the constant doesn't alter tasks already
  // claimed.
  data.add(addRewards, { advertiser: advertiser.uid, uid: me.uid, tickets: TICKETS_PER_TASK, addtime: now() })
  // The pair may have this permission already; the claim must not fail because of it.
  data.db.insert(contactPermissions).values({ uid: advertiser.uid, fuid: me.uid, kind: 'wechat' }).onConflictDoNothing().run()
}

/** Submits screenshots, given as paths of the member's own uploads, for the advertiser's review. */
export function submitProof(data: Data, me: Member, advertiser: number, [screenshot = '', screenshot2 = '']: string[]) {
  const task = findTask(data, me.uid, advertiser)
  if (!task)
    throw new Refusal('请先领取添加任务')
  // A proof under review or already rewarded can't be replaced. The first upload and the one after
  // a rejection are let through.
  if (task.status !== rewardStates.claimed && task.status !== rewardStates.rejected)
    throw new Refusal('截图已提交，无需重复上传')
  // One screenshot is needed in any case, the second only if the site asks for more than one.
  if (!screenshot || (siteOf(data).addScreenshots > 1 && !screenshot2))
    throw new Refusal(`请上传 ${siteOf(data).addScreenshots} 张截图`)
  const submitted = now()
  // Clears the reason of an earlier rejection and sets a new `submitted`, from which the review
  // period starts again.
  data.change(addRewards, { id: task.id }, { status: rewardStates.submitted, screenshot, screenshot2, submitted, reason: '' })
  notify(data, advertiser, 'task_notice', {
    highmode: kinds.taskNotice,
    ...cardMessage('advertiser_audit_notice', {
      order_id: task.id,
      user_nickname: me.nickname,
      has_shot: 1,
      time_assign_text: minuteText(task.addtime),
      time_submit_text: minuteText(submitted),
    }, '[任务通知]'),
  })
}

function approveProof(data: Data, { id, uid, advertiser, tickets }: Task, automatic: boolean) {
  // The status is part of the condition, so of two approvals of the same proof one finds no row
  // and is refused before anything is paid. The payment has to stay below this check.
  if (!data.change(addRewards, { id, status: rewardStates.submitted }, { status: rewardStates.rewarded, automatic, audited: now() }))
    throw new Refusal('该截图已审核')
  // Books the contact on the oldest advert that still lacks some. If none does, the member gets
  // the tickets all the same.
  const open = data.db.select().from(adverts).where(and(eq(adverts.uid, advertiser), gt(adverts.leads, adverts.found))).orderBy(adverts.id).get()
  if (open)
    data.change(adverts, { id: open.id }, { found: open.found + 1 })
  // The ledger counts hundredths of a ticket: 20 tickets are 2000.
  move(data, { account: 'credit1', to: uid, cents: tickets * 100, remark: '添加广告主奖励' })
}

export function reviewProof(data: Data, { uid }: Member, id: number, isRight: boolean, reason: string) {
  // Searching with the advertiser's uid makes somebody else's task look like one that doesn't
  // exist.
  const task = data.find(addRewards, { id, advertiser: uid })
  if (!task)
    throw new Refusal('任务不存在')
  if (task.status !== rewardStates.submitted)
    throw new Refusal('该截图已审核')
  // Applies to approvals too, although their reason isn't stored.
  if (reason.length > MAX_REASON_LENGTH)
    throw new Refusal(`驳回原因最多${MAX_REASON_LENGTH}个字`)
  if (isRight)
    approveProof(data, task, false)
  else
    data.change(addRewards, { id }, { status: rewardStates.rejected, reason, audited: now() })
}

/** Approves proofs that their advertisers haven't reviewed in time. */
export function approveOverdueProofs(data: Data) {
  // Times are in seconds. A proof becomes overdue when more than 172,800 of them have passed; at
  // exactly 48 hours it still waits.
  const overdue = data.db.select().from(addRewards).where(and(eq(addRewards.status, rewardStates.submitted), lt(addRewards.submitted, now() - REVIEW_PERIOD))).all()
  overdue.forEach(task => approveProof(data, task, true))
}

export function addRewardRow(data: Data, task: Task): AddRewardOrder {
  const { id, uid, advertiser, status, tickets, screenshot, screenshot2, reason, automatic, addtime, submitted, audited } = task
  // Either member may not be found; the row then shows empty texts instead of failing.
  const member = findMember(data, uid)
  const owner = findMember(data, advertiser)
  return {
    id,
    advertiser_uid: advertiser,
    advertiser_name: owner?.nickname ?? '',
    advertiser_avatar: owner?.avatar ?? '',
    user_uid: uid,
    nickname: member?.nickname ?? '',
    avatar: member?.avatar ?? '',
    tier: member && isVip(member) ? 'vip' : '',
    status,
    status_label: labels[status] ?? '',
    screenshot: screenshot && attachmentUrl(screenshot),
    screenshot2: screenshot2 && attachmentUrl(screenshot2),
    reward: tickets,
    reward_text: String(tickets),
    reject_reason: reason,
    audit_type: automatic ? 'auto' : '',
    created_at: minuteText(addtime),
    submitted_at: minuteText(submitted),
    audited_at: minuteText(audited),
  }
}
