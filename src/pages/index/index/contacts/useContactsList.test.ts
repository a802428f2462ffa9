/*
 * Feeds the contact list a faked HTTP reply with unsorted letters and checks the groups that come
 * out: A before B, "#" last, and friends under one letter in the order received.
 */
import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { core } from '@/core'
import { request } from '@/platform/http'
import { accountChanged } from '@/store/accountChange'
import { useContactsStore } from '@/store/contacts'
import { useContactsList } from './useContactsList'

vi.mock('@/platform/http', () => ({ request: vi.fn() }))

it('lists each friend under their letter, in whatever order the server sends them', async () => {
  core.userinfo = { ...core.userinfo, uid: 7 }
  accountChanged(7)
  // `u` is the index plus one, so the two friends under B are 2 and 4.
  const rows = ['#', 'B', 'A', 'B'].map((l, u) => ({ u: u + 1, l, r: '', a: '' }))
  vi.mocked(request).mockResolvedValue({ status: 200, headers: new Headers(), data: { ok: true, ver: 1, rows } })
  const scope = effectScope()
  const { groups } = scope.run(() => useContactsList(() => false))!
  await useContactsStore().refresh()
  expect(groups.value.map(({ letter, list }) => [letter, ...list.map(({ fuid }) => fuid)])).toEqual([['A', 3], ['B', 2, 4], ['#', 1]])
  scope.stop()
})
