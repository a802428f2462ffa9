/*
 * Checks what becomes of a form's input when its panel is closed during sending. The rows differ
 * in how the sending ends and in which subject the panel shows when it reopens: the input comes
 * back only after a failure, and only for the same subject.
 */
import { enableAutoUnmount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { h, nextTick, reactive } from 'vue'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { ui } from '@/platform/ui'
import SheetForm from './SheetForm.vue'

enableAutoUnmount(afterEach)

const wait = () => new Promise(resolve => setTimeout(resolve))

it.each([
  ['refused', 'error', 1, '周六见', '「群公告」提交失败，内容已保留，重新打开后可再次提交：不行'],
  ['refused', 'error', 2, '原文', '「群公告」提交失败，内容已保留，重新打开后可再次提交：不行'],
  ['accepted', 'success', 1, '原文', '不行'],
])('a panel that was closed while it was sent, and then %s (%s), shows for subject %i: %s', async (_, type, subject, shown, notice) => {
  const fields = reactive({ text: '原文' })
  const panel = reactive({ show: true, busy: false, subject: 1 })
  // `useUnsent` files kept input under the page's path, among other things, so a path of its own
  // keeps each row apart from the others.
  const page = await openTestPage({
    setup: () => () => h(SheetForm, { ...panel, title: '群公告', input: panel.show ? fields : undefined, onClose: () => { panel.show = false } }, () => h('textarea')),
  }, {}, { path: `panel/${type}/${subject}` })
  fields.text = '周六见'
  await page.get('textarea').setValue('周六见')
  panel.busy = true
  await nextTick()
  await page.get('[aria-label=关闭]').trigger('click')
  await vi.waitFor(() => expect(ui.modal?.content).toBe('离开后会继续提交'))
  ui.modal?.settle({ confirmed: true, text: '' })
  await vi.waitFor(() => expect(panel.show).toBe(false))

  core.toast('不行', undefined, type)
  panel.busy = false
  await nextTick()
  // `useUnsent` handles the outcome in a timeout after `busy` changes, so `nextTick` alone would
  // be too early.
  await wait()
  expect(ui.toast?.text).toBe(notice)

  // Back to the original text, so that "周六见" can only come from the kept input.
  fields.text = '原文'
  Object.assign(panel, { show: true, subject })
  await nextTick()
  expect(fields.text).toBe(shown)
})
