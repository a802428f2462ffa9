import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { openTestPage } from '@/platform/testing'
import HomePopups from './HomePopups.vue'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('checks for popups with a delay after each return to the conversations, unless the member has left again', async () => {
  const shown = ref(true)
  // Renders the visit number, so the page's text tells how many checks were started.
  const news = defineComponent({ props: { visit: Number }, setup: props => () => h('p', props.visit) })
  const popups = [{ delay: 1400, component: news }]
  const page = await openTestPage(defineComponent({ setup: () => () => h(HomePopups, { popups, shown: shown.value }) }))
  const visit = async (isShown: boolean, time: number) => {
    shown.value = isShown
    await vi.advanceTimersByTimeAsync(time)
    return page.find('p').exists() ? page.find('p').text() : ''
  }
  // Leaving at 1399 ms, just before the delay of 1400, cancels the check. The next full stay is
  // therefore visit 1, and the popup remains mounted with that number while the member is away.
  expect(await visit(true, 1399)).toBe('')
  expect(await visit(false, 5000)).toBe('')
  expect(await visit(true, 1400)).toBe('1')
  expect(await visit(false, 100)).toBe('1')
  expect(await visit(true, 1400)).toBe('2')
  page.unmount()
})
