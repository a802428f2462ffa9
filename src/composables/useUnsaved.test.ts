import { beforeEach, expect, it, vi, type MockInstance } from 'vitest'
import { reactive } from 'vue'
import { core } from '@/core'
import { goBack } from '@/platform/pages'
import { openTestPage } from '@/platform/testing'
import { ui } from '@/platform/ui'
import { useUnsaved } from './useUnsaved'

const form = reactive({ text: '' })
let unsaved: ReturnType<typeof useUnsaved>
let back: MockInstance<typeof core.back>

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

async function answer(confirmed: boolean) {
  await goBack()
  await vi.waitFor(() => expect(ui.modal?.title).toBe('放弃编辑？'))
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
