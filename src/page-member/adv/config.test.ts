/*
 * Covers the parsing of advert units, the choice between flat and nested payloads, the claim rule
 * for the stay reward, and the range of points reported for a video.
 */
import { expect, it, vi } from 'vitest'
import { buildSettlementCallbackValue } from './callbackValue'
import { canClaimStayReward, parseAdpidList, readConfig, stayRewardPlatformHint } from './config'

// Labels after "=" go before duplicates are merged, so "123=主激励" and "123" give one unit. A
// semicolon is only stripped at the ends, which keeps "a;b" whole.
it.each([
  ['123=主激励，456\r\n123', ['123', '456']],
  ['a;b', ['a;b']],
  [[' ；7; ', 7, null, ''], ['7']],
  [123, []],
])('reads the advert units %j', (input, units) => expect(parseAdpidList(input)).toEqual(units))

it('reads all forms of the configuration', () => {
  expect(readConfig()).toMatchObject({ daily_task_count: 10, scroll_interval: 0, pageTitle: '广告任务', stay_reward_allow_platforms: ['app'], complete_debug: 0 })
  // Without units at the top level, `data` is read. Its empty list gives way to the single "5",
  // and its advert's link beats the outer "later".
  expect(readConfig({
    data: { reward_adpids: [], reward_adpid: '5', waterfall_adpids: ['6'], advert: { floatLinkUrl: ' member/vip ' }, chat_names: ['a', ''], chat_contents: 'b', complete_debug: '1' },
    float_link_url: 'later',
    float_link_name: 'name',
  })).toMatchObject({ rewardAdpids: ['5'], waterfallAdpids: ['6'], float_link_url: 'member/vip', float_link_name: 'name', chat_names: ['a'], chat_contents: [], complete_debug: 1 })
  // An empty `reward_adpid` at the top level still selects the outer record, so the nested "9" is
  // ignored.
  expect(readConfig({ reward_adpid: '', page_stay_reward_seconds: '30.9', data: { reward_adpid: '9', complete_debug: true } })).toMatchObject({ rewardAdpids: [], page_stay_reward_seconds: 30, complete_debug: 1 })
})

it.each([
  [{ stay_reward_can_claim: 1, stay_reward_allow_platforms: ['h5'] }, true, '仅支持 H5 领取'],
  [{ stay_reward_can_claim: 0, stay_reward_allow_platforms: 'app|h5' }, false, '仅支持 APP、H5 领取'],
  [{ stay_reward_can_claim: 2, stay_reward_allow_platforms: 'app|h5' }, true, '仅支持 APP、H5 领取'],
  [{ stay_reward_can_claim: 2, stay_reward_allow_platforms: [] }, false, '当前端暂不支持领取红包'],
])('with %j, members can claim the stay reward: %s', (given, allowed, hint) => {
  expect(canClaimStayReward(readConfig(given))).toBe(allowed)
  expect(stayRewardPlatformHint(readConfig(given))).toBe(hint)
})

it.each([
  [{}, undefined, undefined, 1, 1],
  [{ amount: '7' }, 10, 10, 7, 7],
  [{}, 10, 60, 10, 28],
  [{ callback_value: 0, value: 500 }, 10, 60, 50, 60],
])('reports for %j within %s and %s from %i to %i points', (detail, min, max, low, high) => {
  // The lowest and the highest random value reach both ends of the range: for 10 to 60 and value
  // 1, the centre is about 17.5, which gives 10 to 28.
  for (const [chance, points] of [[0, low], [0.999, high]] as const) {
    vi.spyOn(Math, 'random').mockReturnValue(chance)
    expect(buildSettlementCallbackValue(detail, min, max)).toBe(points)
  }
})
