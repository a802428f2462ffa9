// @vitest-environment node
import { expect, it } from 'vitest'
import type { AddRewardOrder, PackageList, PurchasedPage } from '../../src/page-advertiser/advertiser.dto'
import { balanceOf } from '../data/accounts'
import { addRewards } from '../data/advertising'
import { changeMember, findMember } from '../data/members'
import { friendships } from '../data/relations'
import { changeSite } from '../data/site'
import { payFromAccount, findOrder } from '../money/orders'
import { ledgerFaults, type Phone, start } from '../testing'
import { approveOverdueProofs } from './addRewards'

const picture = Uint8Array.from([0xFF, 0xD8, 0xFF, 0xE0])

async function order(phone: Phone, fields: object) {
  const { message } = await phone.post<{ message: { tid: string } }>('advertiser.createOrder', { repurchase: 0, ...fields })
  return message
}

it('charges its own price for a package, and delivers exposure and friends once', async () => {
  const [app, lin, leader] = start(1, 5)
  const { data } = app
  // Makes member 5 the inviter of the buyer, so that the order earns commissions for them.
  changeMember(data, findMember(data, 1)!, { inviter: 5 })
  // The request names a price of 1, which must have no effect: package 2 costs 19,800 cents.
  const { tid } = await order(lin, { package_id: 2, price: 1, cents: 1, gender: 2, friend_label_id: 1 })
  expect(findOrder(data, tid)).toMatchObject({ cents: 19_800, uid: 1 })
  payFromAccount(data, findOrder(data, tid)!, 1, 'credit2')
  // The repeated payment must not place a second advert. Exposure would then be 6000 instead of
  // the 3000 expected below.
  payFromAccount(data, findOrder(data, tid)!, 1, 'credit2')

  const bought = await lin.get<PackageList>('advertiser.packageList')
  expect(bought).toMatchObject({ purchased_package_count: 1, cumulative_exposure: 3000 })
  // Taken before the allocation, because the test data may already contain friends of member 1.
  const friends = data.count(friendships, { uid: 1 })
  for (let time = 0; time < 2; time++)
    await lin.post('advertiser.allocateFriends', { order_id: bought.pending_friend_order_id })
  // Package 2 includes 5 contacts. The second call finds the filters cleared and adds nobody.
  expect(data.count(friendships, { uid: 1 })).toBe(friends + 5)
  // 0 stands for no advert waiting for its friends.
  expect((await lin.get<PackageList>('advertiser.packageList')).pending_friend_order_id).toBe(0)
  expect((await lin.get<PurchasedPage>('advertiser.logs')).logs).toMatchObject([{ summary: '基础投放', amount: '198.00', actual_fans_num: 5, fans_num: 5 }])
  // The leader gets two commissions, as a distributor and as the head of the team.
  expect(await leader.get<PackageList>('advertiser.packageList')).toMatchObject({ today_team_count: 1, today_team_commission: 25.74 })
  expect(ledgerFaults(app)).toEqual([])
})

// The messages are compared as well, since an error of another kind would also have the type
// "error".
it.each([
  ['a package for a higher group', { package_id: 3 }, '当前会员等级不足，暂时不能选择该套餐'],
  ['an unknown package', { package_id: 9 }, '套餐不存在'],
  ['somebody else\'s node', { package_id: 1, advertiser_id: 1 }, '节点不存在'],
  ['somebody else\'s label', { package_id: 2, friend_label_id: 99 }, '标签不存在'],
])('refuses %s', async (_, fields, message) => {
  const [, lin] = start(1)
  expect(await lin.post('advertiser.createOrder', fields)).toMatchObject({ type: 'error', message })
})

it('pays for an added advertiser once, after the approval', async () => {
  // Member 1 has claimed a task with member 6.
  const [app, lin, hu, chen] = start(1, 6, 2)
  const { data } = app
  // The test looks at the difference, so it doesn't depend on the balance in the test data.
  const before = balanceOf(data, 1, 'credit1')
  const { message } = await lin.upload<{ message: { path: string } }>('attach.upload', picture, { type: 'image' })
  const prove = (phone: Phone) => phone.post('advertiser.addRewardUpload', { target_uid: 6, screenshot: message.path })
  // The picture was uploaded by member 1, so member 2 can't use its path as a proof.
  expect(await prove(chen)).toMatchObject({ type: 'error', message: '图片无效，请重新上传' })
  expect(await prove(lin)).toMatchObject({ type: 'success' })
  // The proof is under review by now, and the same upload is refused.
  expect(await prove(lin)).toMatchObject({ type: 'error' })

  const { redirect } = await hu.get<{ redirect: { list: AddRewardOrder[] } }>('advertiser.addRewardReviewList', { status: 1 })
  const order_id = redirect.list[0]!.id
  const approve = (phone: Phone) => phone.post('advertiser.addRewardAudit', { order_id, audit_action: 'approve' })
  // Member 2 isn't the advertiser of this task, so for them it doesn't exist.
  expect(await approve(chen)).toMatchObject({ type: 'error', message: '任务不存在' })
  // Both approvals are sent without waiting for the first. Either may win, so the results are
  // sorted before the comparison.
  expect((await Promise.all([approve(hu), approve(hu)])).map(({ type }) => type).sort()).toEqual(['error', 'success'])
  // 20 tickets at 100 units, paid once; a second payment would make it 4000.
  expect(balanceOf(data, 1, 'credit1') - before).toBe(2000)
  expect(ledgerFaults(app)).toEqual([])
})

it('requires two screenshots where the site does, and accepts new ones for a rejected task', async () => {
  const [app, chen] = start(2)
  // Has to be set before the proof is sent, since `submitProof` reads the number from the site at
  // that moment.
  changeSite(app.data, { addScreenshots: 2 })
  const upload = async () => (await chen.upload<{ message: { path: string } }>('attach.upload', picture, { type: 'image' })).message.path
  const [screenshot, screenshot2] = [await upload(), await upload()]
  const prove = (pictures: object) => chen.post('advertiser.addRewardUpload', { target_uid: 5, ...pictures })
  // The refusal comes before the row is changed, so the complete proof in the next step is still
  // accepted.
  expect(await prove({ screenshot })).toMatchObject({ type: 'error', message: '请上传 2 张截图' })
  expect(await prove({ screenshot, screenshot2 })).toMatchObject({ type: 'success' })
})

it('approves proofs that were not reviewed in time', () => {
  const [app] = start(5)
  const { data } = app
  // Moves the submission to one second after the start of the epoch, far beyond the review period,
  // so the clock needn't be faked.
  data.change(addRewards, { id: 3 }, { submitted: 1 })
  approveOverdueProofs(data)
  // The first run took the proof out of the submitted state, so the second must neither find it
  // nor pay again.
  approveOverdueProofs(data)
  expect(data.find(addRewards, { id: 3 })).toMatchObject({ status: 2, automatic: true })
  // Rewards are whole tickets, booked as multiples of 100, so no remainder may appear in the
  // balance.
  expect([balanceOf(data, 5, 'credit1') % 100, ledgerFaults(app)]).toEqual([0, []])
})
