/*
 * Tests which requests the search page sends, and which reply and tab it shows. The data of the
 * page arrives at once, while searches stay pending in `sent` until a test answers them. So a test
 * can let an older reply arrive after a newer one.
 */
import { enableAutoUnmount, flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { useSearch } from './useSearch'

enableAutoUnmount(afterEach)

const genders = { id: 'gender', type: 'radio', items: [{ value: 0, label: '不限' }, { value: 2, label: '女' }] }
const start = { title: '搜索', searchtypes: { member: '用户', group: '群组' }, searchcol: 4, screenOut: true, formFields: [genders] }
/**
 * The id is the length of the name, so "猫" has id 1 and "小狗" has id 2.
 */
const group = (name: string) => ({ id: name.length, name, pic: '', description: '' })
const found = (keyword: string, searchtype = 'group') => ({ title: '搜索', keyword, searchtype, result: { member: [], group: [group(keyword)] } })

/** searches whose replies the test controls */
let sent: { fields: Record<string, unknown>, answer: (reply: unknown) => void }[]

beforeEach(() => {
  sent = []
  vi.spyOn(core, 'get').mockResolvedValue(start)
  vi.spyOn(core, 'post').mockImplementation((_, fields) => new Promise(answer => sent.push({ fields: fields as Record<string, unknown>, answer: answer as () => void })))
  vi.spyOn(core, 'toast').mockReturnValue(undefined)
})

async function open(query: Record<string, string> = {}) {
  let page!: ReturnType<typeof useSearch>
  await openTestPage({ setup: () => (page = useSearch(), () => undefined) }, query, { path: 'pages/search/index' })
  await flushPromises()
  return page
}

it('shows the reply for the latest keyword, and the tab with results until the member selects another one', async () => {
  const page = await open({ keyword: '猫' })
  page.keyword.value = '小狗'
  void page.search()
  sent[1]!.answer(found('小狗'))
  await flushPromises()
  // The first search is answered last, and its reply must not replace the hits for "小狗".
  sent[0]!.answer(found('猫', 'member'))
  await flushPromises()
  expect(sent[0]!.fields).toEqual({ searchsubmit: 'true', keyword: '猫', searchtype: '' })
  expect(page.lists.group.rows.value).toEqual([group('小狗')])

  page.tab.value = 'group'
  void page.search()
  // The server suggests `member` now, but the selected tab stays. The reply has no totals, so the
  // 1 in the ending is the number of groups in it.
  sent[2]!.answer(found('小狗', 'member'))
  await flushPromises()
  expect([page.shown.value, page.busy.value, page.ending.value]).toEqual(['group', false, '找到 1 群组'])
})

it('shows the first kind if the server suggests none', async () => {
  const page = await open({ keyword: '猫' })
  // Without a suggestion, the tab is the first key of `searchtypes`.
  sent[0]!.answer(found('猫', ''))
  await flushPromises()
  expect(page.shown.value).toBe('member')
})

it('requires a keyword, except while the filter form is open', async () => {
  // With this kind, no keyword and `screenOut` set, the filter form opens by itself.
  const page = await open({ type: 'member' })
  page.onFormChange({ id: 'gender', type: 'radio', index: 0, value: '2' })
  // `online` keeps its initial 0, as only the gender was changed. The page number is sent because
  // a single kind is searched.
  expect(sent.map(({ fields }) => fields)).toEqual([{ searchsubmit: 'true', keyword: '', searchtype: 'member', screens: { gender: '2', online: 0 }, page: 1 }])
  // Closing the form takes the filter out of the query, so the empty keyword is refused and the
  // number of requests stays 1.
  page.toggleForm()
  void page.search()
  expect([sent.length, vi.mocked(core.toast).mock.lastCall]).toEqual([1, ['请输入关键字进行搜索']])
})
