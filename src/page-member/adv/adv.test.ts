/*
 * Runs the advert page's logic against a mocked server, advert player and clock, and checks
 * toasts, figures and requests. `config`, `figures` and `replies` make up the server, and tests
 * change them before opening or in the middle of a video. `requests` records what the page sends
 * through `core.request`. Since time is faked, each test has to advance it for anything that waits
 * on a timer.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { shell } from '@/platform/shell'
import { openTestPage } from '@/platform/testing'
import { useAdv } from './useAdv'

// Vitest hoists this call above the imports, so the mocks are created inside the factory.
// `adverts` is made once and shared by all calls of `shell`, which lets the tests control the very
// functions that the page uses.
vi.mock('@/platform/shell', () => {
  const adverts = { load: vi.fn(), show: vi.fn() }
  return { shell: () => ({ adverts }) }
})

const adverts = vi.mocked(shell().adverts!)
const toast = vi.fn()
/** the server's replies by route; a route without one fails */
let replies: Record<string, () => unknown>
let config: Record<string, unknown>
let figures: Record<string, number>
let requests: { route: string, data: Record<string, unknown> }[]

const requestsTo = (route: string) => requests.filter(one => one.route === `rewardad/${route}`)

beforeEach(() => {
  vi.useFakeTimers()
  requests = []
  config = { reward_adpids: ['a', 'b'], waterfall_adpids: ['w'], chat_names: ['n'], chat_contents: ['c'], scroll_interval: 600, page_stay_reward_seconds: 30, stay_reward_can_claim: 1 }
  figures = { personal_contribution: 100, task_completed: 4, task_total: 10 }
  replies = {
    getConfig: () => ({ data: config }),
    // A copy, so that later changes of `figures` reach the page only through another request.
    getUserData: () => ({ data: { ...figures } }),
    prepareSettlement: () => ({ data: { token: 'token' } }),
    // Each claim adds 5 points on the server but leaves the number of videos alone.
    claimStayReward: () => ({ data: { personal_value: 5, current_personal_contribution: figures.personal_contribution! += 5 } }),
  }
  vi.spyOn(core, 'request').mockImplementation(async (route, _, data = {}) => {
    requests.push({ route, data })
    // Looked up at each request, so that a test can add a route after opening. 'complete' has no
    // reply at first and therefore fails.
    const reply = replies[route.replace('rewardad/', '')]?.()
    if (!reply)
      throw new CallFailed('network')
    return reply as never
  })
  vi.spyOn(core, 'get').mockRejectedValue(new CallFailed('network'))
  vi.spyOn(core, 'toast').mockImplementation(toast.mockReset())
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'info').mockImplementation(() => {})
  // These mocks outlive a single test, so their calls and implementations are cleared here.
  adverts.load.mockReset().mockResolvedValue(undefined)
  adverts.show.mockReset().mockResolvedValue({ isEnded: true })
})
let leave = () => {}
afterEach(() => {
  leave()
  vi.useRealTimers()
})

async function open() {
  let page!: ReturnType<typeof useAdv>
  const stack = await openTestPage({ setup: () => {
    page = useAdv()
    return () => undefined
  } })
  leave = () => stack.unmount()
  // Gives the first requests time to be answered before the test goes on.
  await vi.advanceTimersByTimeAsync(500)
  return page
}

const toasts = () => toast.mock.calls.map(([text]) => text as string)
/**
 * Counts a video on the server, even one without points: from 4 videos and 100 points,
 * `countVideo(3)` makes 5 and 103.
 */
const countVideo = (points: number) => Object.assign(figures, { task_completed: figures.task_completed! + 1, personal_contribution: figures.personal_contribution! + points })

it.each([
  ['with points', () => countVideo(3), '观看完成，贡献值 +3'],
  ['without points', () => countVideo(0), '广告结算异常，贡献值尚未到账'],
])('recognises in the figures a video that the advert service reports %s', async (_, report, text) => {
  config.settlement_correlation_supported = 1
  const page = await open()
  // The report arrives before the video ends, so the next request for the figures already includes
  // it.
  adverts.show.mockImplementation(async () => {
    report()
    return { isEnded: true }
  })
  // The clock has to move while the call is pending; a call that waits for a timer would never end
  // if awaited alone.
  await Promise.all([page.video.watchRewardAd(), vi.advanceTimersByTimeAsync(100)])
  expect(toasts()).toEqual([text])
  expect(adverts.show.mock.calls[0]![1].extra).toBe('token')
})

it('keeps checking for a late video, ignores other points, and plays no other video before', async () => {
  config.settlement_correlation_supported = 1
  const page = await open()
  const first = page.video.watchRewardAd()
  await vi.advanceTimersByTimeAsync(1000)
  // No video has been counted so far, so the first call ends with a notice that the reward is
  // still being confirmed.
  await vi.advanceTimersByTimeAsync(30_000)
  await first
  expect(toasts()).toEqual(['奖励确认中，请稍后查看'])

  // The claim raises the points from 100 to 105 with the count still at 4. The video then makes
  // them 112 and 5, so its toast must say +7 and not +12.
  page.stay.claimStayReward()
  await vi.advanceTimersByTimeAsync(0)
  const again = page.video.watchRewardAd()
  await vi.advanceTimersByTimeAsync(100)
  countVideo(7)
  await vi.advanceTimersByTimeAsync(1000)
  await again
  expect(toasts().slice(1)).toEqual(['领取成功 +5', '观看完成，贡献值 +7'])
  // The second call only settled the first video and played none of its own.
  expect(adverts.show).toHaveBeenCalledTimes(1)
})

it('never reports a video twice, and loads the figures instead when the reply is lost', async () => {
  const page = await open()
  // The server counts this video, but the reply to 'complete' is lost, so 103 points and 5 videos
  // can only come from loading the figures.
  adverts.show.mockImplementationOnce(async () => {
    countVideo(3)
    return { isEnded: true }
  })
  await page.video.watchRewardAd()
  await vi.advanceTimersByTimeAsync(0)
  expect(page.figures.userData.value).toMatchObject({ personal_contribution: 103, task_completed: 5 })

  // 103 + 12 = 115. `figures` itself stays at 103, so the page must take the new values from this
  // reply.
  replies.complete = () => ({ data: { personal_value: 12, current_personal_contribution: 115, completed_count: 6 } })
  await page.video.watchRewardAd()
  expect(toasts()).toEqual(['结算请求失败，请稍后重试', '观看完成，贡献值 +12'])
  expect(page.figures.userData.value).toMatchObject({ personal_contribution: 115, task_completed: 6 })
  expect(adverts.show.mock.calls.map(([unit]) => unit)).toEqual(['a', 'b'])

  adverts.show.mockResolvedValueOnce({ isEnded: false })
  await page.video.watchRewardAd()
  expect(toasts().at(-1)).toBe('请完整观看广告才能获得奖励')
  // One report for each of the two finished videos: the lost one isn't repeated, and the third,
  // which was broken off, isn't reported.
  expect(requestsTo('complete')).toHaveLength(2)
})

it('shows the points of a video that the server counts late', async () => {
  const page = await open()
  // The server refuses at first and counts the video only about 20 seconds later, through
  // `countVideo` below.
  replies.complete = () => ({ type: 'error', message: 'wait' })
  await page.video.watchRewardAd()
  await vi.advanceTimersByTimeAsync(20_000)
  countVideo(9)
  await vi.advanceTimersByTimeAsync(20_000)
  expect(page.figures.userData.value).toMatchObject({ personal_contribution: 109, task_completed: 5 })
  const { length } = requests
  await vi.advanceTimersByTimeAsync(600_000)
  // Once the video has turned up, ten more minutes bring no further request for the figures.
  expect(requests.slice(length).filter(({ route }) => route === 'rewardad/getUserData')).toEqual([])
  expect(toasts()).toEqual(['wait'])
})

it('adds the kinds of adverts in turn, keeps fifty items, and stops when the page closes', async () => {
  // One second instead of 600, so that a minute is enough to fill the feed.
  Object.assign(config, { scroll_interval: 1 })
  const page = await open()
  await vi.advanceTimersByTimeAsync(60_000)
  const { value: messages } = page.feed.displayMessages
  expect(messages).toHaveLength(50)
  const kinds = messages.map(({ type }) => type).filter(type => type !== 'chat').join(' ')
  // Older items have been cut off, so the rest may begin anywhere in the cycle. It only has to be
  // a section of the repeated pattern.
  expect('waterfall reward waterfall '.repeat(20)).toContain(kinds)
  leave()
  await vi.advanceTimersByTimeAsync(1000)
  const { length } = requests
  const { value: last } = page.feed.displayMessages
  await vi.advanceTimersByTimeAsync(60_000)
  expect(requests).toHaveLength(length)
  // Compares identity: the feed must still hold the very same array.
  expect(page.feed.displayMessages.value).toBe(last)
})

// The page is left after 200 ms in three states: with the video still open, with a finished video
// that the server hasn't counted, and with an advert that takes 5 seconds to load.
it.each(['video', 'settlement', 'preparation'])('leaves nothing running when the page is left during a %s', async (moment) => {
  config.settlement_correlation_supported = 1
  const page = await open()
  let close!: (end: { isEnded: boolean }) => void
  let isEnded!: () => boolean
  adverts.show.mockImplementation(async (_unit, _callback, left) => {
    // Reads the signal when asked, since it is aborted only after the page is left.
    isEnded = () => left!.aborted
    return moment === 'video' ? new Promise(resolve => close = resolve) : { isEnded: true }
  })
  if (moment === 'preparation')
    adverts.load.mockImplementation(() => new Promise(resolve => setTimeout(resolve, 5000)))
  void page.video.watchRewardAd()
  await vi.advanceTimersByTimeAsync(200)
  leave()
  // Ends the open video after the page has gone, which must not cause a toast. In the other two
  // cases `close` is never set.
  close?.({ isEnded: false })
  await vi.advanceTimersByTimeAsync(1000)
  const { length } = requests
  await vi.advanceTimersByTimeAsync(60_000)
  expect(requests).toHaveLength(length)
  expect(toasts()).toEqual([])
  if (moment === 'video')
    expect(isEnded()).toBe(true)
})
