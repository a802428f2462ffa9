/*
 * Mounts the card editor on a test page with a mocked server, changes one field of the server's
 * form and compares the whole posted profile.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { useCardEditor } from './useCardEditor'

it('saves the fields of the site\'s own form, and adds none that the server didn\'t name', async () => {
  const region = { province: '浙江省', city: '杭州市', dist: '西湖区' }
  vi.spyOn(core, 'get').mockResolvedValue({ formFields: [{ id: 'hometown', type: 'city' }], profile: { level: 3 } })
  const post = vi.spyOn(core, 'post').mockResolvedValue({ type: 'success', message: '保存成功' })
  // Assigned inside `setup`, where the composable has a component to attach to.
  let editor!: ReturnType<typeof useCardEditor>
  await openTestPage({ setup: () => {
    editor = useCardEditor()
    return () => undefined
  } })
  // Lets the mocked read finish before the field changes.
  await flushPromises()
  editor.onFormChange({ id: 'hometown', type: 'city', index: 0, value: region })
  await editor.doSumbit()
  // `level` must survive untouched, and an additional key with a value would fail the comparison.
  expect(post).toHaveBeenCalledWith('ranking/profile', { saveprofile: 'true', profile: { level: 3, hometown: region } })
})
