/*
 * Runs both sides of a task in which a member adds an advertiser, proves it with screenshots and
 * earns tickets. The member checks the state, claims the task, uploads the proof and lists their
 * own tasks; the advertiser lists the proofs and approves or rejects them. Changes are made by
 * claimTask, submitProof and reviewProof, while the handlers read the parameters and shape the
 * answers. The numbers in rewardStates tie both sides together, as they select the rows for the
 * member's tabs and for the review list.
 */
import { and, desc, eq, inArray } from 'drizzle-orm'
import type { ReviewPage, TaskPage } from '../../../src/page-advertiser/advertiser.dto'
import { claimedToday, claimTask, MAX_CLAIMS_PER_DAY, findTask, leadsOf, offersReward, reviewProof, TICKETS_PER_TASK, submitProof, addRewardRow } from '../../advertising/addRewards'
import { staticUrl } from '../../base/addresses'
import { addRewards, rewardStates } from '../../data/advertising'
import { findMember } from '../../data/members'
import { siteOf } from '../../data/site'
import { paged } from '../../paging'
import type { Call, Routes } from '../../routing'
import { Refusal, signedIn, success, text, whole } from '../../routing'
import { ownPicture } from '../../site/uploads'

const { claimed, submitted, rewarded, rejected } = rewardStates
/**
 * Rejected tasks share a tab with claimed ones, so a member finds them again where an upload is
 * expected.
 */
const tabs: Record<string, number[]> = { pending_upload: [claimed, rejected], auditing: [submitted], done: [rewarded] }

/**
 * Resolves target_uid for the state and claim handlers, which therefore refuse an unknown member
 * in the same way.
 */
function advertiserIn({ data, params }: Call) {
  const advertiser = findMember(data, whole(params.target_uid))
  if (!advertiser)
    throw new Refusal('用户不存在')
  return advertiser
}

export const routes: Routes = {
  'advertiser/addRewardState'(call) {
    const me = signedIn(call)
    const { data } = call
    const advertiser = advertiserIn(call)
    const order = findTask(data, me.uid, advertiser.uid)
    const isOffered = offersReward(data, me.uid, advertiser)
    const daily_used = claimedToday(data, me.uid)
    // An existing task keeps enabled true even when the reward isn't offered, whereas can_claim
    // needs both an offer and a claim left for today. Without a task the spread adds nothing, so
    // my_order is absent.
    return success('', { redirect: {
      enabled: isOffered || order !== undefined,
      is_advertiser: leadsOf(data, advertiser.uid).total_leads > 0,
      can_claim: isOffered && daily_used < MAX_CLAIMS_PER_DAY,
      daily_limit: MAX_CLAIMS_PER_DAY,
      daily_used,
      daily_exhausted: daily_used >= MAX_CLAIMS_PER_DAY,
      reward: TICKETS_PER_TASK,
      reward_text: String(TICKETS_PER_TASK),
      example_imgs: [staticUrl('recommend/plan1.svg')],
      screenshot_required: siteOf(data).addScreenshots,
      ...order && { my_order: addRewardRow(data, order) },
    } })
  },

  'advertiser/addRewardClaim'(call) {
    claimTask(call.data, signedIn(call), advertiserIn(call))
    return success('领取成功，请添加广告主微信后上传截图')
  },

  'advertiser/addRewardUpload'(call) {
    // Empty values are dropped before ownPicture sees them, so submitProof receives up to two
    // pictures, in the order of the parameters.
    const pictures = [call.params.screenshot, call.params.screenshot2].filter(value => text(value)).map(value => ownPicture(call, value))
    submitProof(call.data, signedIn(call), whole(call.params.target_uid), pictures)
    return success('提交成功，请等待广告主审核')
  },

  'advertiser/addRewardMyList'(call) {
    const { uid } = signedIn(call)
    const { data } = call
    const states = tabs[text(call.params.tab)] ?? tabs.pending_upload!
    // The id settles the order of tasks with the same addtime, which keeps pages from repeating or
    // losing rows.
    const { list, pagesize } = paged(call, data.db.select().from(addRewards)
      .where(and(eq(addRewards.uid, uid), inArray(addRewards.status, states))).orderBy(desc(addRewards.addtime), desc(addRewards.id)))
    // The statistics cover all of the member's tasks, not just the tab or page in the list. In the
    // count of uploads, submitted is the row's own field and hides the status number of that name;
    // two rewarded tasks with 3 and 5 tickets give a total of "8".
    const all = data.rows(addRewards, { uid })
    const completed = all.filter(({ status }) => status === rewarded)
    const redirect: TaskPage = {
      list: list.map(task => addRewardRow(data, task)),
      pagesize,
      screenshot_required: siteOf(data).addScreenshots,
      stats: {
        claimed: all.length,
        uploaded: all.filter(({ submitted }) => submitted).length,
        completed: completed.length,
        reward_total_text: String(completed.reduce((sum, { tickets }) => sum + tickets, 0)),
      },
    }
    return success('', { redirect })
  },

  'advertiser/addRewardReviewList'(call) {
    const { uid } = signedIn(call)
    const { data } = call
    // A status of 0 counts as not given and selects the proofs that wait for a decision.
    const status = whole(call.params.status) || submitted
    const { list, pagesize } = paged(call, data.db.select().from(addRewards)
      .where(and(eq(addRewards.advertiser, uid), eq(addRewards.status, status))).orderBy(desc(addRewards.submitted), desc(addRewards.id)))
    const redirect: ReviewPage = { list: list.map(task => addRewardRow(data, task)), pagesize, summary: leadsOf(data, uid) }
    return success('', { redirect })
  },

  'advertiser/addRewardAudit'(call) {
    const action = text(call.params.audit_action)
    // Both words are checked exactly, because the call below treats whatever isn't 'approve' as a
    // rejection.
    if (action !== 'approve' && action !== 'reject')
      throw new Refusal('参数错误')
    reviewProof(call.data, signedIn(call), whole(call.params.order_id), action === 'approve', text(call.params.reason))
    return success(action === 'approve' ? '已通过，奖励已发放' : '已驳回')
  },
}
