/*
 * Checks, by counting calls of a mocked core.get, that composables share a request while it is
 * pending and the uid stays the same.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { useCounters, useMallMember } from './mallMember'

const reply = (order: number) => ({ pagediy: { id: 1 }, member: { nickname: 'Mei' }, total: { order } })

it('sends one request for all blocks of a page, and another one for the next page or member', async () => {
  const get = vi.spyOn(core, 'get').mockResolvedValue(reply(1))
  const blocks = [useCounters(undefined), useCounters(undefined)]
  const member = useMallMember()
  await flushPromises()
  expect(get).toHaveBeenCalledOnce()
  expect(blocks.map(total => total.value.order)).toEqual([1, 1])
  expect(member.value).toMatchObject({ nickname: 'Mei' })

  // The first request has settled, so this call starts the second. The changed uid makes the next
  // call start the third, although the second is still pending.
  useCounters(undefined)
  core.userinfo = { ...core.userinfo, uid: 2 }
  const next = useCounters(undefined)
  await flushPromises()
  expect([get.mock.calls.length, next.value.order]).toEqual([3, 1])
})
