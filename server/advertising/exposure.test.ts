// @vitest-environment node
import { expect, it } from 'vitest'
import type { ExposurePageData } from '../../src/page-member/exposure/exposure.dto'
import { balanceOf } from '../data/accounts'
import { adverts } from '../data/advertising'
import { exposures } from '../data/exposures'
import { followLabels } from '../data/followLabels'
import { members } from '../data/members'
import { follows } from '../data/relations'
import { move } from '../money/ledger'
import { ledgerFaults, phone, start } from '../testing'

// Places the two orders at the same moment, so the balance check and the payment have to hold
// together. One package costs 100 tickets, so 120 tickets pay for the first order and not for the
// second.
it('sells exposure only once to a member who can pay for one package and orders two at once', async () => {
  // Member 2 holds 120 tickets.
  const [app, chen] = start(2)
  const { data } = app
  const followed = data.count(follows, { uid: 2 })
  const label = data.add(followLabels, { uid: 2, name: '新朋友' }).id
  const buy = (follow_label_id = label) => chen.post('rewardad.exposurePay', { package_id: 1, pool_member_id: 0, follow_label_id })
  // Label 1 is refused before any payment, so the balance below reflects one purchase only.
  expect(await buy(1)).toMatchObject({ type: 'error', message: '标签不存在' })
  expect((await Promise.all([buy(), buy()])).map(({ message }) => message).sort()).toEqual(['您的流量券不足', '支付成功'])
  // 12,000 cents less 100 × 100 leave 2000. The package adds 5 follows, and all 5 carry the new
  // label.
  expect([balanceOf(data, 2, 'credit1'), data.count(follows, { uid: 2 }) - followed, data.count(follows, { uid: 2, label }), ledgerFaults(app)]).toEqual([2000, 5, 5, []])
  expect(data.find(exposures, { uid: 2 })).toMatchObject({ stars: 1, showings: 1500 })

  // An impression counts once for each viewer, and not for the member's own views.
  const lin = phone(app, 1)
  // Member 2's search is a view of their own card, and the second search of member 1 falls within
  // the same hour, so only one of the three views counts: 1500 becomes 1499.
  for (const viewer of [chen, lin, lin])
    await viewer.get('group.crowdusers', { keyword: '陈默' })
  expect(data.find(exposures, { uid: 2 })?.showings).toBe(1499)

  // Impressions of an advert are counted separately.
  const { id } = data.add(adverts, { uid: 2, name: '体验投放', cents: 9900, exposure: 10, addtime: 1 })
  // Excludes everyone but member 2, so the slot has no other card to choose.
  const exclude = data.rows(members).map(({ uid }) => uid).filter(uid => uid !== 2).join()
  for (let time = 0; time < 2; time++)
    expect(await lin.get('advertiser.signinAdSlot', { exclude })).toMatchObject({ card: { uid: 2 } })
  expect(data.find(adverts, { id })?.shown).toBe(1)
})

it('sells no package below the stars of a node, and unfreezes a frozen node with a higher one', async () => {
  const [app, chen, hu] = start(2, 6)
  const { redirect } = await chen.get<{ redirect: ExposurePageData }>('rewardad.exposurePage')
  const [studio, weekend] = redirect.subNodes
  expect([studio, weekend]).toMatchObject([{ star_level: 3, frozen: false }, { star_level: 1, frozen: true }])
  const buy = (phone: typeof chen, package_id: number, node = weekend!.nodeId) => phone.post('rewardad.exposurePay', { package_id, pool_member_id: node })
  expect(await buy(hu, 2)).toMatchObject({ type: 'error', message: '节点不存在' })
  // Package 2 has 2 stars and the node has 3.
  expect(await buy(chen, 2, studio!.nodeId)).toMatchObject({ type: 'error', message: '不可购买低于当前星级的套餐' })
  // Equal stars would renew an active node, but a frozen one needs more than it has.
  expect(await buy(chen, 1)).toMatchObject({ type: 'error', message: '节点已冻结，请购买更高星级的套餐' })
  // Package 2 costs 200 tickets; 100 more raise the balance from 120 to 220.
  move(app.data, { account: 'credit1', to: 2, cents: 10_000, remark: '签到奖励' })
  expect(await buy(chen, 2)).toMatchObject({ type: 'success', redirect: { upgrade_thaw_hint: '节点已升级并解冻，可以继续使用' } })
})
