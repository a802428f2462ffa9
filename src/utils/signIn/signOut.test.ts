import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { addToOutbox, changeInOutbox, type OutboxMessage } from '@/core/outbox'
import { initialState } from '@/core/state'
import { storage } from '@/platform/storage'
import { ui } from '@/platform/ui'
import { blankMessage } from '@/shared/chat/blankMessage'
import { switchAccount } from './signOut'

vi.mock('@/core/endSession')

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  storage.clear()
  Object.assign(core, initialState(), { userinfo: { ...core.userinfo, uid: 7 } })
  vi.spyOn(core, 'navito').mockReturnValue(undefined)
})

afterEach(() => vi.useRealTimers())

function write(id: OutboxMessage['id'], fields: Partial<OutboxMessage> = {}) {
  const place = { type: 'normal' as const, cid: 2, title: '', avatar: '' }
  addToOutbox({ id, uid: 7, place, writtenAt: 1, row: blankMessage({ id }), route: '', body: {}, after: 0, failures: 0, ...fields })
}

const LOST = '还有2条消息没有发出，退出后会丢失'

it.each([
  ['asks at once when nothing waits', () => {}, 0, '退出后需要重新登录'],
  ['lets a message leave first', () => {
    write('temp1')
    setTimeout(() => void changeInOutbox('temp1', () => null), 1000)
  }, 1000, '退出后需要重新登录'],
  ['tells what a server without an answer costs', () => {
    write('temp1')
    write('temp2', { stopped: true })
    write('temp3', { deleted: true })
  }, 5000, LOST],
  ['waits for nothing without a network', () => {
    write('temp1')
    write('temp2')
    core.networkState = false
  }, 0, LOST],
])('%s', async (_, prepare, wait, question) => {
  prepare()
  void switchAccount()
  await vi.advanceTimersByTimeAsync(Math.max(0, wait - 1))
  expect(ui.modal?.content).toBe(wait ? undefined : question)
  await vi.advanceTimersByTimeAsync(1)
  expect(ui.modal?.content).toBe(question)
  ui.modal?.settle({ confirmed: true, text: '' })
  await flushPromises()
  await vi.advanceTimersByTimeAsync(300)
  expect(core.userinfo.uid).toBe(0)
})
