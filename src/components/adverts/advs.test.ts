/*
 * Mounts the advert popup with an empty list, fills the list later and follows the countdown in
 * its text. Fake timers let those seconds pass at once.
 */
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import Advs from './advs.vue'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const picture = { type: 'pic', content: '', pic: '/a.png', url: 'member/signin' }
const seconds = (wrapper: ReturnType<typeof mount>) => /(\d+)秒/.exec(wrapper.text())?.[1]

it('shows late adverts for the remaining time only, and never opens again once closed', async () => {
  const popup = mount(Advs, { props: { advs: [] as typeof picture[], isPopup: true }, global: { stubs: { teleport: true } } })
  expect(popup.text()).toBe('')
  await vi.advanceTimersByTimeAsync(3000)
  await popup.setProps({ advs: [picture, picture] })
  expect(seconds(popup)).toBe('8')
  // Runs out the 8 seconds just shown. The new list that follows must leave the popup closed.
  await vi.advanceTimersByTimeAsync(8000)
  await popup.setProps({ advs: [picture] })
  expect(popup.findComponent({ name: 'van-popup' }).props('show')).toBe(false)
})
