/*
 * Tests the assistant from the outside: phones of members call the routes, and the replies,
 * friendships and balances that follow are checked. Each test starts with a new app and three
 * phones, and sets up subscriptions, features and rules through the helpers below. Subscriptions
 * are written straight to the data, except in the tests that buy them with an order and pay it.
 */
import { beforeEach, expect, it } from 'vitest'
import type { BotInfo } from '../../src/page-member/bot/bot.dto'
import type { ChatMessage } from '../../src/shared/chat'
import { DAY } from '../base/dates'
import { balanceOf } from '../data/accounts'
import { assistants, keywordRules } from '../data/assistant'
import { findGroupMember } from '../data/groups'
import { members } from '../data/members'
import { findFriendship } from '../data/relations'
import { findOrder, payFromAccount } from '../money/orders'
import { start, type Phone } from '../testing'

const REFUSED = { type: 'error' }
/**
 * The cast only gives the variables their types; they hold nothing until `beforeEach` has run.
 */
let [app, lin, chen, man] = [] as unknown as ReturnType<typeof start<[1, 2, 5]>>

beforeEach(() => {
  [app, lin, chen, man] = start(1, 2, 5)
})

/**
 * Replaces the member's subscription, so it can be called again within a test. A negative number
 * of days gives one that has already ended.
 */
const subscribe = (uid: number, days = 1) => {
  app.data.remove(assistants, { uid })
  app.data.add(assistants, { uid, plan: 'monthly', expires: Math.floor(Date.now() / 1000) + days * DAY })
}
const turnOn = (phone: Phone, ...features: string[]) => Promise.all(features.map(feature => phone.post('member.bot.toggle', { feature, enabled: 1 })))
/**
 * The defaults come first so that `given` can override each of them.
 */
const rule = (phone: Phone, given: object) => phone.post('member.bot.keywords', { id: 0, scope: 'private', priority: 0, enabled: 1, ...given })
/**
 * The last `count` messages as stored HTML, oldest first, in the phone's private conversation with
 * member `cid`.
 */
const newest = async (phone: Phone, cid: number, count: number) => (await phone.get<{ messages: ChatMessage[] }>('dialog', { dialogtype: 'normal', cid })).messages.slice(-count).map(({ message }) => message)
const write = (phone: Phone, cid: number, message: string) => phone.post('dialog/postchat', { cid, dialogtype: 'normal', highmode: 0, message })

it('replies with the first matching keyword rule, and never to another assistant', async () => {
  subscribe(1)
  await turnOn(lin, 'p_keyword')
  await rule(lin, { keyword: '价', reply: '在忙，报价晚点给您' })
  await rule(chen, { keyword: '报价', reply: '<b>{{nickname}}</b>\n稍等', priority: 5 })
  await write(lin, 2, '<p>请发报价</p>')
  // The whole reply is escaped, tags and nickname alike, and only the line break turns into HTML.
  // No further message follows, although both assistants have keyword rules.
  expect(await newest(chen, 1, 2)).toEqual(['<p>请发报价</p>', '&lt;b&gt;林晓雨&lt;/b&gt;<br>稍等'])

  // Ends the subscription a day ago. The rules are still there but no longer answer, and no
  // feature can be turned on.
  subscribe(2, -1)
  await write(lin, 2, '报价呢')
  expect(await newest(chen, 1, 1)).toEqual(['报价呢'])
  expect((await chen.get<BotInfo>('member.bot')).subscription.status).toBe(2)
  expect(await turnOn(chen, 'p_hello')).toMatchObject([REFUSED])
})

it('accepts, greets, renames and adds new friends to a group, as configured', async () => {
  subscribe(1)
  await turnOn(lin, 'p_auto_accept', 'p_hello', 'p_friend_remark', 'p_pullgroup')
  expect(await lin.post('member.bot.pullgroup', { target_gid: 105 })).toMatchObject(REFUSED)
  await lin.post('member.bot.config', { feature: 'p_pullgroup', config: { force_join_gid: 101 } })
  await lin.post('member.bot.config', { feature: 'p_friend_remark', config: { remark_word: '客户' } })
  // This one request sets off everything: it is accepted automatically, and the new friendship
  // then brings the remark, the greeting and the group.
  await man.post('member/makefriend', { uid: 1, applyfriend: 'true', note: '你好' })
  // The four digits are month and day, so on 5 March the remark is 小满0305客户.
  expect(findFriendship(app.data, 1, 5)?.remark).toMatch(/^小满\d{4}客户$/)
  expect(await newest(man, 1, 1)).toEqual(['你好，欢迎认识我！'])
  expect(findGroupMember(app.data, 101, 5)).toBeTruthy()
})

it('does nothing for banned members, and claims no red packets for teenagers', async () => {
  subscribe(1)
  await turnOn(lin, 'p_keyword', 'p_redpacket')
  await rule(lin, { keyword: '价', reply: '稍等' })
  const held = balanceOf(app.data, 1, 'credit2')
  // Member 2 orders a red packet for member 1 and pays it from their own balance; the packet is
  // sent on payment.
  const give = async () => {
    const { message: { tid } } = await chen.post<{ message: { tid: string } }>('redpacket/post', { redpacketpost: 'true', uid: 1, amount: 1, counts: 1 })
    payFromAccount(app.data, findOrder(app.data, tid)!, 2, 'credit2')
  }
  app.data.change(members, { uid: 1 }, { banned: true })
  await write(chen, 1, '报价')
  // The payment itself is refused while the receiver is banned, so there is no packet to claim.
  await expect(give()).rejects.toThrow('对方账号已停用')
  // The newest message is still the one from member 2, so no reply was sent.
  expect([await newest(chen, 1, 1), balanceOf(app.data, 1, 'credit2')]).toEqual([['报价'], held])

  app.data.change(members, { uid: 1 }, { banned: false })
  await lin.post('member/teenager', { password: 'a', enable: 1 })
  await write(chen, 1, '报价')
  await give()
  // In teenager mode keyword replies go on. The empty text is the message of the red packet, which
  // stays unclaimed, so the balance is unchanged.
  expect([await newest(chen, 1, 3), balanceOf(app.data, 1, 'credit2')]).toEqual([['报价', '稍等', ''], held])

  await lin.post('member/teenager', { password: 'a', enable: 0 })
  await give()
  // Only the packet sent after teenager mode ended is claimed: an amount of 1 is 100 cents.
  expect(balanceOf(app.data, 1, 'credit2')).toBe(held + 100)
  expect(lin.events.at(-1)).toMatchObject({ type: 'updatemessage', dialogid: 2, raw: { special: { value: { grabed: true } } } })
})

it('accepts up to 50 rules, and none with a link', async () => {
  // Clears existing rules so that the loop reaches exactly 50.
  app.data.remove(keywordRules, { uid: 2 })
  for (let count = 0; count < 50; count++)
    await rule(chen, { keyword: `词${count}`, reply: '好' })
  expect(await rule(chen, { keyword: '多', reply: '好' })).toMatchObject({ message: '已达 50 条上限' })
  // Capital letters in the scheme and a disabled rule make no difference to the refusal.
  expect(await rule(chen, { keyword: '多', reply: 'HTTPS://x.test', enabled: 0 })).toMatchObject(REFUSED)
  // Nothing in this test subscribes member 1.
  expect(await rule(lin, { keyword: '多', reply: '好' })).toMatchObject(REFUSED)
})

it('extends a subscription once for an order that is paid twice', async () => {
  const { tid } = await lin.post<{ tid: string }>('member.bot.purchase', { plan: 'monthly', plan_level: 'pro' })
  const order = findOrder(app.data, tid)!
  payFromAccount(app.data, order, 1, 'credit2')
  // Paying the same order again must change nothing; a second extension would show about 62 days
  // below.
  payFromAccount(app.data, order, 1, 'credit2')
  const { status, expires_at } = (await lin.get<BotInfo>('member.bot')).subscription
  expect([status, Math.round((expires_at - Date.now() / 1000) / DAY)]).toEqual([1, 31])
})

// Buys two basic years and one pro year in different orders. The end must not depend on the order:
// pro lasts 365 days, and the subscription as a whole 3 × 365.
it.each([[['basic', 'pro', 'basic']], [['pro', 'basic', 'basic']]])('adds up the days of both plans when bought as %o', async (levels) => {
  for (const plan_level of levels) {
    const { tid } = await lin.post<{ tid: string }>('member.bot.purchase', { plan: 'yearly', plan_level })
    payFromAccount(app.data, findOrder(app.data, tid)!, 1, 'credit2')
  }
  const { expires, proUntil } = app.data.find(assistants, { uid: 1 })!
  expect([proUntil, expires].map(end => Math.round((end - Date.now() / 1000) / DAY))).toEqual([365, 3 * 365])
})
