/*
 * Mounts a bare component around the composable and feeds it prepared replies. The table checks
 * the flags after a first load and again once data is shown; the last test changes the data while
 * a request is running.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { usePageData } from './usePageData'

// Only `usePage` is replaced, because the component is mounted outside a page; the module's other
// exports stay real.
vi.mock('@/platform/pages', async original => ({ ...await original<object>(), usePage: () => ({ page: { id: 1 }, setTitle: () => {} }) }))

// With `report` mocked no page really closes, so "left" shows only as `loaded` and `failed` both
// being false.
beforeEach(() => void vi.spyOn(core, 'report').mockReturnValue(true))

const rows = { rows: [1] }

it.each([
  ['data', rows, 'shown'],
  ['data that come with a success', { ...rows, type: 'success', message: '' }, 'shown'],
  ['a refusal', { type: 'error', message: '暂不可用' }, 'failed'],
  ['a refusal without a text', { type: 'error', msg: '暂不可用' }, 'failed'],
  ['a request to sign in, which the member may decline', { type: 'error', message: '请先登录', redirect: 'login' }, 'failed'],
  ['a refusal that closes the page', { type: 'error', message: '已删除', redirect: '' }, 'left'],
  ['a refusal that leads elsewhere', { type: 'error', message: '请先认证', redirect: 'authente/index' }, 'left'],
  ['nothing', null, 'failed'],
  ['a number', 5, 'failed'],
  ['no answer', new CallFailed('network'), 'failed'],
])('after %s', async (_, answer, state) => {
  // Each load takes one entry from the front, so index 0 is the answer to the next load.
  const replies: unknown[] = [answer, answer]
  const fetch = async () => {
    const reply = replies.shift()
    if (reply instanceof Error)
      throw reply
    return reply as object
  }
  let page!: ReturnType<typeof usePageData<object>>
  mount({ setup: () => void (page = usePageData(fetch)), template: '<i />' })
  await page.load()
  expect([page.loaded.value, page.failed.value]).toEqual([state === 'shown', state === 'failed'])

  // What is shown already stays, whatever comes after it.
  replies[0] = rows
  await page.load()
  replies[0] = answer
  await page.load()
  expect([page.loaded.value, page.failed.value]).toEqual([true, false])
})

it('asks again if the page has saved something during the request', async () => {
  const answers: ((reply: object) => void)[] = []
  let page!: ReturnType<typeof usePageData<object>>
  mount({ setup: () => void (page = usePageData(() => new Promise(resolve => answers.push(resolve)))), template: '<i />' })
  const loading = page.load()
  page.data.value = { rows: [2] }
  answers[0]!(rows)
  // The second request starts only after the first reply has been handled and found older than the
  // data, so `answers[1]` doesn't exist before this.
  await flushPromises()
  expect(page.data.value).toEqual({ rows: [2] })
  answers[1]!({ rows: [2, 3] })
  expect(await loading).toEqual({ rows: [2, 3] })
})
