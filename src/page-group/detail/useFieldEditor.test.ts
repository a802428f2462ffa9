/*
 * Runs two overlapping edits through useFieldEditor with a stubbed server, to check which text a
 * finished save may close.
 */
import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { core } from '@/core'
import { useFieldEditor } from './useFieldEditor'
import type { GroupDetail } from './useGroupDetail'

it('closes only the text that was saved, not one that has been opened since', async () => {
  const group = { gid: ref(1), data: ref({ group: { name: '旧名字', notice: '' } }), isFounder: ref(true), changeGroup: vi.fn() } as unknown as GroupDetail
  const { editing, text, openEdit, doEdit } = useFieldEditor(group)
  vi.spyOn(core, 'toast').mockReturnValue(undefined)
  // Each post puts its own resolver here, so the test decides when the server answers.
  let answer = (_: unknown) => {}
  vi.spyOn(core, 'post').mockImplementation(() => new Promise(resolve => answer = resolve))

  openEdit('name')
  text.value = '新名字'
  const naming = doEdit()
  // The name is still being saved while its editor is closed and the notice is opened.
  editing.value = false
  openEdit('notice')
  text.value = '写了很久的公告'
  answer({ type: 'success' })
  await naming
  expect([editing.value, text.value]).toEqual([true, '写了很久的公告'])

  // Nothing is typed during this save, so its success closes the editor.
  const noting = doEdit()
  answer({ type: 'success' })
  await noting
  expect(editing.value).toBe(false)
})
