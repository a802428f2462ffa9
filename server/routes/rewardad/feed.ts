/*
 * Runs the page on which members earn contribution points by watching video adverts and by
 * staying. Loading the configuration begins a stay, which `rewardad/claimStayReward` claims later.
 * A video goes through two steps: a claim is stored under a text key, then `settleClaim` pays it
 * once the advert service has confirmed the view. The remaining handlers show figures and details,
 * and let members see and click the card of an exposed member.
 */
import { randomInt, randomUUID } from 'node:crypto'
import type { PublicExposure, RewardAdConfig } from '../../../src/page-member/adv/adv.dto'
import type { ContributionPage } from '../../../src/page-member/adv-detail/advDetail.dto'
import { exposedMember } from '../../advertising/exposure'
import { cardNodes } from '../../data/cardNodes'
import { findMember } from '../../data/members'
import { siteOf } from '../../data/site'
import { countView } from '../../discovery/cardView'
import { contributionRows } from '../../rewards/contributionRows'
import { beginStay, claimStay, claimVideo, DAILY_TASKS, figuresOf, grantWithoutVideo, POINTS, settleClaim, settleResult, STAY } from '../../rewards/contributions'
import { sceneOf } from '../../rewards/videos'
import type { Call, Routes } from '../../routing'
import { parseFields, Refusal, signedIn, success, text, whole } from '../../routing'

const names = ['小鹿', '南风', '阿柚', '海盐', '晨光', '阿哲', '一颗糖', '山野', '知夏', '老周']
const lines = [
  '刚看完一个视频，贡献值到账啦',
  '今天的任务还差两个，继续加油',
  '停留红包可以领了，别忘了点一下',
  '早上好，新的一天也要元气满满',
  '刚加了一位做设计的朋友，聊得很投缘',
  '团队的贡献值也涨了，谢谢大家',
  '有没有一起做社群运营的伙伴？',
  '午休时间刷一刷，轻松完成任务',
  '惊喜红包来得正是时候',
  '分享一个小经验：每天固定时间来，任务更容易做完，人脉也会慢慢多起来',
]

/**
 * Both settling handlers answer through this, so the phone reads the same result whether or not a
 * video was confirmed.
 */
const pay = ({ data }: Call, uid: number, points: number) => success('', { data: settleResult(data, uid, points) })

export const routes: Routes = {
  'rewardad/getConfig'(call) {
    const { uid } = signedIn(call)
    const { adverts, settlesByCallback, debugsRewards } = siteOf(call.data)
    // This read has a side effect: it begins the stay that is claimed later, so it must not be
    // dropped or cached away.
    beginStay(call.data, uid)
    // With adverts switched off, both lists of advert ids are empty. The two switches taken from
    // the site settings go out as 0 or 1 instead of booleans.
    return success('', { data: {
      task_page_title: '每日惊喜红包',
      daily_task_count: DAILY_TASKS,
      chat_names: names,
      chat_contents: lines,
      scroll_interval: 3,
      waterfall_adpids: adverts ? ['2001', '2002'] : [],
      reward_adpids: adverts ? ['1101', '1102'] : [],
      float_link_url: 'member/signin',
      float_link_name: '签到',
      stay_reward_allow_platforms: ['app'],
      stay_reward_can_claim: 1,
      page_stay_reward_seconds: STAY.seconds,
      settlement_correlation_supported: Number(settlesByCallback),
      complete_debug: Number(debugsRewards),
      virtual_contribution_min: POINTS.min,
      virtual_contribution_max: POINTS.max,
    } satisfies RewardAdConfig })
  },

  'rewardad/getUserData': call => success('', { data: figuresOf(call.data, signedIn(call).uid) }),

  'rewardad/prepareSettlement'(call) {
    const { uid } = signedIn(call)
    if (!siteOf(call.data).adverts)
      throw new Refusal('当前暂未开放观看广告')
    // The token is both the key of the stored claim and the reply, so the phone can refer to this
    // claim.
    const token = randomUUID()
    // `randomInt` excludes its upper bound and accepts whole numbers only, so `POINTS.max` must be
    // even and more than twice `POINTS.min`. A minimum of 10 and a maximum of 100 would give 10 to
    // 49.
    claimVideo(call.data, uid, token, randomInt(POINTS.min, POINTS.max / 2))
    return success('', { data: { token } })
  },

  /** The phone reports a watched video. The reward is paid once the advert service has confirmed it, which can happen before or after. */
  'rewardad/complete'(call) {
    const { uid } = signedIn(call)
    const extra = text(parseFields(call.params.raw_detail).extra)
    // `extra` carries the scene in which the video was watched. A view from another scene is
    // refused before a claim is stored.
    if (sceneOf(extra) !== 'rewardad')
      throw new Refusal('参数错误')
    // The claim must exist before it is settled: `settleClaim` is given the same uid and `extra`.
    claimVideo(call.data, uid, extra, Number(call.params.callback_value))
    const points = settleClaim(call.data, uid, extra)
    // The refusal is returned, not thrown. A throw would roll back the transaction and lose the
    // claim just stored, which has to stay until the confirmation arrives.
    return points === undefined ? new Refusal('广告平台尚未确认本次观看，确认后贡献值自动到账') : pay(call, uid, points)
  },

  'rewardad/debugComplete'(call) {
    const { uid } = signedIn(call)
    if (!siteOf(call.data).debugsRewards)
      throw new Refusal('调试结算未开启')
    // Grants the points at once, with no claim and no wait for a confirmation.
    return pay(call, uid, grantWithoutVideo(call.data, uid, Number(call.params.callback_value)))
  },

  'rewardad/claimStayReward': call => success('', { data: claimStay(call.data, signedIn(call).uid) }),

  'rewardad/getDetailList': call => success('', { data: contributionRows(call, signedIn(call).uid) satisfies ContributionPage }),

  'rewardad/getPublicExposureContact'(call) {
    // Having nobody to show is a normal outcome, so the reply is still a success, with
    // `has_contact` 0 and no contact.
    const member = exposedMember(call)
    if (!member)
      return success('', { data: { has_contact: 0 } satisfies PublicExposure })
    const { uid, avatar, nickname, bio } = member
    return success('', { data: { has_contact: 1, contact: { uid, avatar, nickname, desc: bio } } satisfies PublicExposure })
  },

  'rewardad/publicExposureClick'(call) {
    const { uid } = signedIn(call)
    // An id without a card node falls back to uid 0. A missing owner is refused below, and so is
    // the member's own card, which keeps a member's own clicks out of the view count.
    const owner = findMember(call.data, call.data.find(cardNodes, { id: whole(call.params.pool_member_id) })?.uid ?? 0)
    if (!owner || owner.uid === uid)
      throw new Refusal('名片不存在')
    countView(call.data, owner)
    return success('')
  },
}
