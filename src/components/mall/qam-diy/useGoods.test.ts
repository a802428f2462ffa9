/*
 * Takes the goods list through a failed page, its retry and the end, with core.get answering from
 * a queue.
 */
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { useGoods } from './useGoods'

/**
 * The timer fires after promise callbacks that are already queued, so mocked replies have been
 * handled by then.
 */
const settled = () => new Promise(resolve => setTimeout(resolve))
const reply = (page: number, lastPage: number, names: string[]) => ({ total: names.length && 20, page, lastPage, list: names.map(name => ({ name })) })

it('retries a failed page, and tells when there are no more goods', async () => {
  const get = vi.spyOn(core, 'get').mockResolvedValueOnce(reply(1, 2, ['tea', 'tea']))
  const { goods, failed, loading, pageLower } = useGoods({ params: { goodsId: '3' }, isMore: 1 })
  await settled()

  get.mockRejectedValueOnce(new CallFailed('network'))
  pageLower()
  await settled()
  expect(failed.value).toBe(true)

  get.mockResolvedValueOnce(reply(2, 2, ['bread']))
  pageLower()
  // Ignored, since page 2 is still being fetched.
  pageLower()
  await settled()
  expect(get.mock.calls.map(([, data]) => data?.page)).toEqual([1, 2, 2])
  expect(goods.value.map(({ name }) => name)).toEqual(['tea', 'tea', 'bread'])

  // The last page itself doesn't clear loading; the next pageLower does.
  expect(loading.value).toBe(1)
  pageLower()
  expect(loading.value).toBe(0)
})
