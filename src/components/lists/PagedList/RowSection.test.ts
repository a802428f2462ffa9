/*
 * Checks that a section gives up its rows far from the screen and gets them back gradually, and
 * that a row which throws doesn't take its neighbours along. The observer is a stub, so the test
 * itself reports where the section stands.
 */
import { mount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import RowSection from './RowSection.vue'

function unreadable(): string {
  throw new Error('unreadable')
}

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('unmounts rows far from the screen, keeps their height, and mounts them again one by one', async () => {
  let tell: (entries: unknown[]) => void = () => {}
  // A plain function, because the stub is called with `new`, which an arrow function doesn't
  // allow.
  vi.stubGlobal('IntersectionObserver', vi.fn(function (callback: typeof tell) {
    tell = callback
    return { observe() {}, disconnect() {} }
  }))
  vi.useFakeTimers()
  const section = mount(RowSection<number>, {
    attachTo: document.body,
    props: { blocks: [[1, 2], [3, 4]], keyOf: row => row, look: 'cells' },
    slots: { default: ({ row }: { row: number }) => String(row) },
  })
  await nextTick()
  // The range is a screen of 800 px with a margin of 20,000 px on both sides.
  const stands = (top: number) => tell([{ boundingClientRect: { top, bottom: top + 400, height: 400 }, rootBounds: { top: -20_000, bottom: 20_800 } }])

  // The bottom edge is at -29,600, outside the range, so the rows go. One frame takes away up to
  // six rows, enough for these four.
  stands(-30_000)
  await vi.advanceTimersByTimeAsync(100)
  expect(section.text()).toBe('')
  expect(section.attributes('style')).toContain('height: 400px')

  // Back in the range, but 14,600 px from the screen: too far to mount all rows at once, so each
  // frame adds one.
  stands(-15_000)
  await vi.advanceTimersToNextFrame()
  await vi.advanceTimersByTimeAsync(0)
  expect(section.text()).toBe('1')
  await vi.advanceTimersByTimeAsync(100)
  expect(section.text()).toBe('1234')
  // The reserved height is released only when all rows are back, otherwise the section would jump
  // in between.
  expect(section.attributes('style')).not.toContain('height: 400px')
})

it('leaves out only the row that can’t be drawn', async () => {
  vi.stubGlobal('IntersectionObserver', vi.fn(function () { return { observe() {}, disconnect() {} } }))
  const errorHandler = vi.fn()
  const section = mount(RowSection<string>, {
    props: { blocks: [['a']], keyOf: row => row, look: 'cells' },
    slots: { default: ({ row }: { row: string }) => row || unreadable() },
    global: { config: { errorHandler } },
  })
  // The empty text makes the slot throw. Vue passes the error to `errorHandler`, once, and the
  // rows on both sides remain.
  await section.setProps({ blocks: [['a', '', 'c']] })
  expect([section.text(), errorHandler.mock.calls.length]).toEqual(['ac', 1])
})
