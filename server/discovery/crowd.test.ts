// @vitest-environment node
import { expect, it } from 'vitest'
import type { AdvertiserCard } from '../../src/components/adverts/AdvertiserRow/advertiserRow.dto'
import type { CrowdPage } from '../../src/page-commission/crowd/crowd.dto'
import { balanceOf } from '../data/accounts'
import { changeSettings } from '../data/members'
import { blocks, follows } from '../data/relations'
import { ledgerFaults, type Phone, start, callAsVisitor } from '../testing'

/**
 * Collects the uids of all pages in the order shown. `query` is spread last, so it can replace the
 * seed.
 */
async function everybody(phone: Phone, query: object = {}): Promise<number[]> {
  const uids: number[] = []
  // `more` starts as true to get the first page and then follows the reply.
  for (let page = 1, more: unknown = true; more; page++) {
    const reply = await phone.get<CrowdPage>('group.crowdusers', { page, pagesize: 10, random_seed: 'a', ...query })
    uids.push(...reply.list.map(({ uid }) => Number(uid)))
    more = reply.has_more
  }
  return uids
}

it('lists everybody once in a stable order for each seed, without hidden and blocked members', async () => {
  const [app, lin] = start(1)
  const all = await everybody(lin)
  // More than 20 members means at least three pages of 10, so the checks below also cover the
  // borders between pages.
  expect(all.length).toBeGreaterThan(20)
  // A member who appeared on two pages would make the set smaller than the list.
  expect(new Set(all).size).toBe(all.length)
  expect(await everybody(lin)).toEqual(all)
  const other = await everybody(lin, { random_seed: 'b' })
  expect(other).not.toEqual(all)
  // Another seed changes the order but not who is listed.
  expect(new Set(other)).toEqual(new Set(all))

  // Member 22 opts out and member 23 blocks the viewer. The expected list keeps the old order, so
  // their absence must not reshuffle the others.
  changeSettings(app.data, 22, { show_in_crowd: 0 })
  app.data.add(blocks, { uid: 23, fuid: 1 })
  expect(await everybody(lin)).toEqual(all.filter(uid => uid !== 22 && uid !== 23))
  // Visitors have no blocks to respect and get a full first page.
  expect((await callAsVisitor<CrowdPage>(app, 'group.crowdusers')).list).toHaveLength(10)
})

// The last two cases differ only in the city: members 22 and 38 match the province, but neither
// matches 宁波市.
it.each([
  ['a category', { cid: 2 }, [22, 29, 36]],
  ['a part of the name', { keyword: '木' }, [21, 36]],
  ['a mobile number', { keyword: '13800000005' }, [5]],
  ['a city on the card', { resideprovince: '浙江省', residecity: '宁波市', keyword: '阿' }, []],
  ['a province', { resideprovince: '浙江省', keyword: '阿' }, [22, 38]],
])('filters by %s', async (_, query, uids) => {
  const [, lin] = start(1)
  // The order depends on the seed, so the uids are sorted as numbers before comparing.
  expect((await everybody(lin, query)).sort((one, other) => one - other)).toEqual(uids)
})

it('charges tickets for new follows only, and follows as many as the balance allows', async () => {
  // Member 3 holds 30 tickets and follows member 1.
  const [app, amy] = start(3)
  expect(await amy.get('follow.autoFollowPreview')).toMatchObject({ type: 'success', cost_per_user: 10, balance: 30 })
  const run = (uids: number[]) => amy.post('follow.autoFollow', { uids: uids.join(), label_id: 0 })
  // Only member 2 is charged, and once despite being named twice: 1 is followed already and 3 is
  // Amy herself. Status 3 means that both follow each other.
  expect(await run([1, 3, 2, 2, 8, 99])).toMatchObject({ meta: { success_count: 1, charged: 10, followed: [{ uid: 2, follow_status: 3 }] } })
  // Member 2 is no longer new, so the remaining 20 tickets pay for 4 and 5, and 6 is left over.
  expect(await run([2, 4, 5, 6])).toMatchObject({ meta: { success_count: 2, charged: 20 } })
  expect(await run([6])).toMatchObject({ type: 'error', message: '您的流量券不足' })
  // With nothing left, a new follow is an error, but naming somebody already followed still
  // succeeds free of charge.
  expect(await run([4])).toMatchObject({ meta: { success_count: 0, charged: 0 } })
  // The four follows are the earlier one of member 1 and the paid ones of 2, 4 and 5.
  expect([balanceOf(app.data, 3, 'credit1'), app.data.count(follows, { uid: 3 }), ledgerFaults(app)]).toEqual([0, 4, []])
})

it('offers advertisers until they are followed', async () => {
  const [, lin] = start(1)
  const offer = () => lin.get<{ visible: boolean, cards: AdvertiserCard[] }>('advertiser.crowdAdPopup')
  const { cards } = await offer()
  expect(cards.map(({ uid }) => uid)).toEqual([5, 7])
  // Member 2 wasn't among the offered cards and is missing from the results.
  expect(await lin.post('advertiser.crowdAdPopupFollow', { uids: '5,7,2' })).toMatchObject({ type: 'success', followed: 2, results: [{ uid: 5, ok: true, follow_status: 3 }, { uid: 7, ok: true }] })
  expect(await offer()).toMatchObject({ visible: false, cards: [] })
})
