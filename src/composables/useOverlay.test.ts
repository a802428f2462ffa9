/*
 * Opens an overlay on one page, puts a second page on top and presses "back" twice. The first
 * press must close only the upper page, the second the overlay.
 */
import { expect, it } from 'vitest'
import { nextTick, ref, type Ref } from 'vue'
import { openPage, pageStack, pressBack } from '@/platform/pages'
import { openTestPage } from '@/platform/testing'
import { useOverlay } from './useOverlay'

it('leaves "back" to a page that has opened above', async () => {
  const sheets: Ref<boolean>[] = []
  const setup = () => {
    const open = ref(false)
    sheets.push(open)
    useOverlay(() => open.value, () => open.value = false)
    return () => null
  }
  await openTestPage({ setup })
  const [sheet] = sheets as [Ref<boolean>]
  sheet.value = true
  // The watcher in `useOverlay` registers the overlay only in the next flush.
  await nextTick()

  await openPage('/pages/index/index')
  await pressBack()
  expect([pageStack.value.length, sheet.value]).toEqual([1, true])
  await pressBack()
  expect(sheet.value).toBe(false)
})
