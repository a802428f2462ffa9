import { enableAutoUnmount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi, type MockInstance } from 'vitest'
import { reactive } from 'vue'
import { core } from '@/core'
import { goBack, openPage } from '@/platform/pages'
import { openTestPage } from '@/platform/testing'
import { ui } from '@/platform/ui'
import { useUnsaved } from './useUnsaved'

const form = reactive({ text: '' })
let unsaved: ReturnType<typeof useUnsaved>
let back: MockInstance<typeof core.back>

enableAutoUnmount(afterEach)
beforeEach(async () => {
  form.text = ''
  back = vi.spyOn(core, 'back').mockResolvedValue(true)
  await openTestPage({
    setup() {
      unsaved = useUnsaved(() => form)
      return () => null
    },
  })
})

async function answer(confirmed: boolean, title = '放弃编辑？') {
  await goBack()
  await settle(confirmed, title)
}

async function settle(confirmed: boolean, title: string) {
  await vi.waitFor(() => expect(ui.modal?.title).toBe(title))
  ui.modal?.settle({ confirmed, text: '' })
  await vi.waitFor(() => expect(ui.modal).toBeUndefined())
}

it('asks for confirmation before going back discards the input', async () => {
  form.text = '写了'
  await answer(false)
  expect(back).not.toHaveBeenCalled()
  await answer(true)
  await vi.waitFor(() => expect(back).toHaveBeenCalledTimes(1))
})

it('doesn\'t ask about initial or saved content', async () => {
  form.text = '来自服务器'
  unsaved.markSaved()
  await goBack()
  expect([ui.modal, unsaved.isChanged()]).toEqual([undefined, false])
  form.text = '改了'
  unsaved.finish('已保存')
  await goBack()
  expect(ui.modal).toBeUndefined()
})

it('says that a form is being sent, but only as long as that holds for all that was written', async () => {
  form.text = '发送中'
  let end = () => {}
  const sending = unsaved.runExclusive(() => new Promise<void>(resolve => end = resolve))
  await answer(false, '正在提交')
  form.text = '发送后又写'
  await answer(false)
  form.text = '发送中'
  await goBack()
  await vi.waitFor(() => expect(ui.modal?.title).toBe('正在提交'))
  end()
  await sending
  // The text is still unsaved, so leaving would lose it.
  await settle(true, '正在提交')
  await settle(false, '放弃编辑？')
  expect(back).not.toHaveBeenCalled()
})

it('closes no other page when the answer has closed its own during the question', async () => {
  form.text = '发送中'
  void unsaved.runExclusive(() => new Promise<void>(() => {}))
  await goBack()
  await openPage('/pages/index/index', 'replace')
  await settle(true, '正在提交')
  expect(back).not.toHaveBeenCalled()
})
