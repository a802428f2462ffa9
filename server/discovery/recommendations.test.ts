// @vitest-environment node
import { expect, it } from 'vitest'
import type { PlanConfig, RowPage, TaskDetail, TaskRow } from '../../src/page-recommend/recommend.dto'
import type { ChatMessage } from '../../src/shared/chat'
import { balanceOf } from '../data/accounts'
import { identities } from '../data/identities'
import { changeMember, findMember } from '../data/members'
import { move } from '../money/ledger'
import { ledgerFaults, passportOf, type Phone, start } from '../testing'

/**
 * Matched as a partial object, so these two check the outcome and leave the message open.
 */
const refused = { type: 'error' }
const done = { type: 'success' }
/** A task of member 2 to contact member 5. */
const task = { task_id: 4 }

const detailOf = async (phone: Phone) => (await phone.get<{ data: TaskDetail }>('recommend.taskDetail', task)).data.taskInfo
/**
 * The query is spread last, so a test can override the page size.
 */
const rowsOf = async (phone: Phone, query: object) => (await phone.get<{ data: RowPage<TaskRow> }>('recommend.list', { pagesize: 50, ...query })).data.list
/**
 * Card data travels as JSON inside the message text. Takes the latest such message, and throws,
 * failing the test, if the chat has none.
 */
const noticeOf = async (phone: Phone, dialogtype: string, cid = 0) => JSON.parse((await phone.get<{ messages: ChatMessage[] }>('dialog', { dialogtype, cid })).messages.findLast(({ highmode }) => highmode === 37)!.message)

const orderBag = (phone: Phone) => phone.post<{ message: { tid: string } }>('redpacket.post', { redpacketpost: 'true', uid: 5, amount: 2, ...task })
/**
 * Pays with the passport of member 2, so it suits only that member's phone.
 */
const pay = (phone: Phone, tid: string) => phone.post('credit.networkPointsPay', { tid, passport: passportOf(2) })

// Follows one task through its whole life; each step relies on the state that the previous ones
// left.
it('a task can be submitted once, after its lucky bag is paid, and is confirmed by the recommended member', async () => {
  const [app, chen, man, outsider] = start(2, 5, 3)
  expect(await chen.get('recommend.submitTask', task)).toMatchObject(refused)
  // Both bags are ordered while the task is still unrewarded, so neither order can be refused. The
  // conflict appears only when the second one is paid.
  const orders = [await orderBag(chen), await orderBag(chen)]
  expect(await detailOf(chen)).toMatchObject({ step3_done: false })
  expect(await pay(chen, orders[0]!.message.tid)).toMatchObject(done)
  expect(await pay(chen, orders[1]!.message.tid)).toMatchObject({ message: '您已发过福袋' })
  expect(await detailOf(chen)).toEqual({ task_type: 1, task_status: 0, step3_done: true })
  // Checked after the refused payment, so that a charge for the second bag would show up in the
  // balance.
  expect([balanceOf(app.data, 2, 'network_points'), ledgerFaults(app)]).toEqual([1800, []])

  expect(await man.get('recommend.confirmTask', task)).toMatchObject(refused)
  // The outsider has no part in the task, and the recommended member may not submit on the other's
  // behalf.
  for (const other of [outsider, man])
    expect(await other.get('recommend.submitTask', task)).toMatchObject(refused)
  // Submitting again succeeds without doing anything, since the phone may repeat a request whose
  // reply got lost. The single event below proves that the repeat sent no second notice.
  expect([await chen.get('recommend.submitTask', task), await chen.get('recommend.submitTask', task)]).toMatchObject([done, done])
  expect(man.events.filter(({ type, dialogtype }) => type === 'dialog' && dialogtype === 'task_notice')).toHaveLength(1)

  for (const other of [outsider, chen])
    expect(await other.get('recommend.confirmTask', task)).toMatchObject(refused)
  expect(await man.get('recommend.confirmTask', task)).toMatchObject(done)
  // Unlike submitting, confirming twice is refused.
  expect(await man.get('recommend.confirmTask', task)).toMatchObject(refused)
  // The notices were sent before the confirmation, so status 2 in all three shows that changeTask
  // rewrites existing cards in the private chat and in the notices.
  expect([await noticeOf(man, 'normal', 2), await noticeOf(chen, 'normal', 5), await noticeOf(man, 'task_notice')]).toMatchObject(Array.from({ length: 3 }, () => ({ task_id: 4, task_status: 2 })))
  // Each side sees the nickname of the other member.
  expect((await rowsOf(chen, { type: 'completed' }))[0]).toMatchObject({ id: 4, nickname: '小满' })
  expect((await rowsOf(man, { type: 'initiate', task_status: 2 }))[0]).toMatchObject({ id: 4, nickname: '陈默' })
})

it('accepts one complaint about a task, from one of its two members', async () => {
  const [, lin, fish, outsider] = start(1, 4, 2)
  const complaint = { task_id: 1, reason_type: 3, reason_text: '没有添加微信' }
  expect(await outsider.get('recommend.complain', complaint)).toMatchObject(refused)
  // This message is reserved for the member who has the task, who may complain only while it is
  // submitted.
  expect(await lin.get('recommend.complain', { task_id: 2, reason_type: 1 })).toMatchObject({ message: '当前状态不允许投诉' })
  // Words of nothing but spaces count as empty. The refusal stores no complaint, or the next one
  // would be turned down.
  expect(await fish.get('recommend.complain', { ...complaint, reason_text: '  ' })).toMatchObject(refused)
  expect(await lin.get('recommend.complain', complaint)).toMatchObject({ type: 'success', data: { task_status: 3, tousu: '没有添加微信' } })
  // A task holds one complaint in total, so the other member can't add theirs.
  expect(await fish.get('recommend.complain', complaint)).toMatchObject(refused)
  expect(await lin.get('recommend.confirmTask', { task_id: 1 })).toMatchObject(refused)
  expect(await rowsOf(fish, { type: 'source', task_status_filter: 'complained' })).toMatchObject([{ id: 1, tousu_nickname: '林晓雨', status_text: '投诉中' }])
})

// Lifts the obstacles one by one: identity, level, then points. Each refusal names the next one,
// so the test also fixes the order of the checks.
it('joining the pool charges the points and creates tasks, or does neither', async () => {
  const [app, amy] = start(3)
  const { data } = app
  const join = () => amy.post('recommend.plan', { agree_agreement: 1 })
  // Pairs membership with the balance, so that a charge without joining, or joining without a
  // charge, is noticed.
  const state = async () => [(await amy.get<{ data: PlanConfig }>('recommend.config')).data.in_card_pool, balanceOf(data, 3, 'network_points')]
  expect(await join()).toMatchObject({ message: '加入名片池需要先完成实名认证' })
  data.add(identities, { uid: 3, status: 1, name: '周', idcard: '1', addtime: 1 })
  expect(await join()).toMatchObject({ message: expect.stringContaining('等级') })
  changeMember(data, findMember(data, 3)!, { groupid: 2 })
  expect(await join()).toMatchObject({ message: expect.stringContaining('不足') })
  // Three refused attempts have left the balance at 50.
  expect(await state()).toEqual([false, 50])
  move(data, { account: 'network_points', to: 3, cents: 2000, remark: '' })
  expect(await join()).toMatchObject(done)
  expect(await join()).toMatchObject(refused)
  // 50 + 2000 - 1000 = 1050: joining was charged once, and the refused repeat cost nothing.
  expect(await state()).toEqual([true, 1050])
  // Compares only the uid, and `arrayContaining` allows other rows and any order.
  const isAbout = (uid: number) => expect.objectContaining({ uid })
  expect(await rowsOf(amy, { type: 'source', task_status_filter: 'pending' })).toEqual(expect.arrayContaining([isAbout(5), isAbout(6)]))
  expect(await rowsOf(amy, { type: 'initiate' })).toEqual(expect.arrayContaining([isAbout(5)]))
  expect(await rowsOf(amy, { type: 'source' })).not.toContainEqual(isAbout(2))
})
