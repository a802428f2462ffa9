import { flushPromises, type VueWrapper } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defineComponent } from 'vue'
import { core } from '@/core'
import { storage } from '@/platform/storage'
import { openTestPage } from '@/platform/testing'
import type { LabelCandidatesReply } from './friendLabelEdit.dto'
import { useLabelEditor } from './useLabelEditor'

const friends = Array.from({ length: 60 }, (_, index) => ({ fuid: index + 1, letter: index % 2 ? 'B' : 'A', remark: `friend ${index + 1}`, nickname: '' }))
const label = { label: { name: '邻居' }, selected_fuids: [1, 2, 3], labelled_fuids: [1, 2, 3, 4], selected_rows: friends.slice(0, 3) }
const page = (from: number, to: number, more: object = {}): LabelCandidatesReply => ({ total: 60, sig: 'now', list: friends.slice(from, to), ...more })

let editor: ReturnType<typeof useLabelEditor>
let screen: VueWrapper
let answers: ((reply: unknown) => void)[]

async function open(labelId: number) {
  screen = await openTestPage(defineComponent({ setup() { editor = useLabelEditor(); return () => null } }), { labelId: String(labelId) })
}

async function answer(reply: unknown) {
  answers.at(-1)!(reply)
  await flushPromises()
}

beforeEach(() => {
  vi.useFakeTimers()
  storage.clear()
  answers = []
  core.userinfo = { uid: 7, groupid: 1, avatar: '', token: 't' }
  vi.spyOn(core, 'get').mockReset().mockImplementation(() => new Promise(resolve => answers.push(resolve as never)))
})

afterEach(() => screen.unmount())

it('never saves a label before its members are loaded', async () => {
  const post = vi.spyOn(core, 'post').mockReset().mockResolvedValue({ type: 'success', message: '' })
  storage.set('friend_label_edit_name', '邻居')
  await open(5)
  editor.toggleFuid(9)
  editor.toggleFuid(2)
  editor.name = '好邻居'
  editor.isNameEdited = true
  await editor.save()
  expect([editor.canSave, post.mock.calls]).toEqual([false, []])

  await answer(page(0, 50, label))
  // Friends ticked before the reply stay ticked.
  expect([editor.name, editor.selectedIds]).toEqual(['好邻居', [1, 2, 3, 9]])
  editor.toggleFuid(3)
  await editor.save()
  expect(post).toHaveBeenCalledExactlyOnceWith('friendlabel/save', { action: 'save_label', id: 5, name: '好邻居', fuids: '1,2,9' }, expect.anything())
})

it('loads all friends once, and then shows them from the cache', async () => {
  await open(0)
  await answer(page(0, 50))
  await vi.advanceTimersByTimeAsync(300)
  await answer(page(50, 60))
  expect([answers.length, editor.displayFriends.map(({ letter, list }) => letter + list.length)]).toEqual([2, ['A30', 'B30']])

  screen.unmount()
  await open(0)
  expect(editor.displayFriends).toHaveLength(2)
  expect(vi.mocked(core.get).mock.lastCall?.[1]).toMatchObject({ sig: 'now' })
  await answer(page(0, 50, { sig_match: true }))
  await vi.advanceTimersByTimeAsync(1000)
  expect([answers.length, editor.displayFriends.map(({ list }) => list.length)]).toEqual([3, [30, 30]])
})

it('keeps unticked friends visible until the view changes', async () => {
  await open(5)
  await answer(page(0, 50, label))
  editor.viewMode = 'grouped'
  const shown = () => editor.displayFriends.flatMap(({ list }) => list.map(({ fuid }) => fuid)).sort((a, b) => a - b)
  editor.toggleFuid(1)
  editor.viewMode = 'grouped'
  expect(shown()).toEqual([1, 2, 3])
  editor.viewMode = 'ungrouped'
  expect(shown().slice(0, 2)).toEqual([5, 6])
  editor.viewMode = 'grouped'
  expect(shown()).toEqual([2, 3])
})
