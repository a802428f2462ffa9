// @vitest-environment node
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { ReminderMeta } from '../../src/pages/index/index/popups/redpackets/redpackets.dto'
import type { RedPacketDetail } from '../../src/pages/redpacket/redpacket.dto'
import type { OrvaneServer } from '../app'
import { balanceOf } from '../data/accounts'
import { participants } from '../data/conversations'
import { redpackets } from '../data/redpackets'
import { blocks } from '../data/relations'
import { changeSite } from '../data/site'
import { ledgerFaults, type Phone, passportOf, phone, start } from '../testing'
import { refundExpiredPackets, splitIntoShares } from './redpackets'

/**
 * Both are replaced before each test, so tests must not keep a phone or packet id from an earlier
 * one.
 */
let app: OrvaneServer
let phones: Record<number, Phone>

/** founder of group 102; members 1, 2, 3, 5, 6 and 7 are in it */
const SENDER = 4

beforeEach(() => {
  [app] = start()
  phones = Object.fromEntries([1, 2, 3, 4, 5, 6, 7, 9].map(uid => [uid, phone(app, uid)]))
})
// Applies to every test, so refused and simultaneous requests must leave the ledger consistent
// too.
afterEach(() => expect(ledgerFaults(app)).toEqual([]))

/**
 * Both balances are in hundredths: two flow tickets read as 200, and 10 yuan as 1000.
 */
const tickets = (uid: number) => balanceOf(app.data, uid, 'credit1')
const balance = (uid: number) => balanceOf(app.data, uid, 'credit2')
/**
 * Only places the order; the packet doesn't exist until it is paid. Amounts in `body` are in yuan,
 * and its fields override the defaults, so `type: 0` gives equal shares instead of random ones.
 */
const order = (body: object, sender = SENDER) => phones[sender]!.post<{ type: string, message: { tid: string } }>('redpacket/post', { redpacketpost: 'true', type: 1, remark: '早安', ...body })

/**
 * Orders and pays, then finds the packet by the order number, which `deliverPacket` stores with
 * it.
 */
async function send(body: object, sender = SENDER): Promise<number> {
  const { message: { tid } } = await order(body, sender)
  expect(await phones[sender]!.post('credit/pay', { tid, passport: passportOf(sender) })).toMatchObject({ type: 'success' })
  return app.data.find(redpackets, { tid })!.id
}

// Equal shares round down and the last one takes the rest: 1000 cents in 3 give 333, 333 and 334.
// For 11 cents in 10 shares, the random range shrinks to exactly 1, so the last share is 2.
it.each([[1000, 3, true], [1000, 3, false], [10, 10, true], [11, 10, true], [1, 1, true], [99_999, 100, true]])('%i cents are split into %i shares without a remainder', (cents, counts, isLucky) => {
  // Random shares differ on each run, so one round could miss a bad split.
  for (let round = 0; round < 50; round++) {
    const shares = splitIntoShares(cents, counts, isLucky)
    expect(shares).toHaveLength(counts)
    expect(shares.reduce((total, share) => total + share, 0)).toBe(cents)
    expect(Math.min(...shares)).toBeGreaterThan(0)
  }
})

it('gives out each share once, even for simultaneous requests', async () => {
  const id = await send({ gid: 102, amount: 10, counts: 3 })
  const uids = [1, 2, 3, 5, 6]
  const before = uids.map(balance)
  const replies = await Promise.all([...uids, ...uids].map(uid => phones[uid]!.get('redpacket/grab', { id })))
  expect(replies.filter(({ type }) => type === 'success')).toHaveLength(3)
  // Five members ask twice each. The three winners' second requests fail because they already have
  // a claim, which is checked before the shares; the two others are told twice that the packet is
  // empty, which makes 4.
  expect(replies.filter(({ message }) => message === '手慢了，该红包已领完')).toHaveLength(4)
  expect(uids.reduce((total, uid, index) => total + balance(uid) - before[index]!, 0)).toBe(1000)
  const detail = await phones[1]!.get<RedPacketDetail>('redpacket/detail', { id })
  expect(detail).toMatchObject({ redpacket: { status: 2, remain: 0, balance: '0.00' }, grabSummary: '3个红包共10.00元，已领完' })
})

it('notifies only the sender when a packet is opened', async () => {
  const id = await send({ gid: 102, amount: 10, counts: 3 })
  const unread = (uid: number) => app.data.find(participants, { key: 'group102', uid })!.unread
  const before = [SENDER, 1, 2].map(unread)
  await phones[1]!.get('redpacket/grab', { id })
  // The notice is a message in the group chat, but its recipients are narrowed to the sender, so
  // nobody else's unread count may rise.
  expect([SENDER, 1, 2].map(unread)).toEqual([before[0]! + 1, before[1], before[2]])
  const notices = (uid: number) => phones[uid]!.events.filter(({ spct }) => String(spct).startsWith('RP_GRAB:')).length
  expect([SENDER, 1, 2].map(notices)).toEqual([1, 0, 0])
  const { lastid, messages } = await phones[2]!.get<{ lastid: number, messages: { id: number }[] }>('dialog', { cid: 102, type: 'group' })
  await phones[2]!.get('dialog/setread', { cid: 102, type: 'group', lastmid: messages.at(-1)!.id })
  // The member's list ends with a message beyond `lastid`, and marking that one as read must still
  // bring the unread count to 0.
  expect(lastid).toBeLessThan(messages.at(-1)!.id)
  expect(unread(2)).toBe(0)
})

it('can be opened only by its receivers', async () => {
  const own = await send({ uid: 1, amount: 5 })
  const exclusive = await send({ gid: 102, amount: 5, touid: 2, counts: 9 })
  for (const route of ['redpacket/show', 'redpacket/grab', 'redpacket/detail'])
    expect(await phones[2]!.get(route, { id: own })).toMatchObject({ type: 'error' })
  // The sender takes part in the private chat and can look at the packet, but `checkReceiver`
  // refuses because it is meant for member 1.
  expect(await phones[SENDER]!.get('redpacket/grab', { id: own })).toMatchObject({ type: 'error' })
  expect(await phones[1]!.get('redpacket/grab', { id: exclusive })).toMatchObject({ type: 'error', message: '该红包仅限陈默领取' })
  expect(await phones[9]!.get('redpacket/grab', { id: exclusive })).toMatchObject({ type: 'error' })
  const pending = async (uid: number) => (await phones[uid]!.get<{ items: { rid: number }[] }>('redpacket/pending')).items.map(({ rid }) => rid)
  // Member 1 is in the group but doesn't see the exclusive packet of member 2, and senders aren't
  // reminded of their own.
  expect(await Promise.all([1, 2, 3, SENDER].map(pending))).toEqual([[own], [exclusive], [], []])
  expect(await phones[2]!.get('redpacket/grab', { id: exclusive })).toMatchObject({ type: 'success' })
  expect(await pending(2)).toEqual([])
})

it('charges the fee only for packets with a single share', async () => {
  changeSite(app.data, { redpacketFee: 1 })
  // One percent of the single share of 500 cents is 5, which leaves 495. The shared packet gives
  // an equal 250 without a fee, so the balance ends 745 higher.
  const [single, shared] = [await send({ uid: 1, amount: 5 }), await send({ gid: 102, amount: 5, counts: 2, type: 0 })]
  const before = balance(1)
  await phones[1]!.get('redpacket/grab', { id: single })
  expect(balance(1) - before).toBe(495)
  expect(await phones[1]!.get('redpacket/detail', { id: single })).toMatchObject({ redpacket: { service_fee: 0.05 }, received: { amount: '4.95' } })
  await phones[1]!.get('redpacket/grab', { id: shared })
  expect(balance(1) - before).toBe(745)
})

it('limits reminders to three packets a day for members without an assistant', async () => {
  const ask = async (uid: number) => (await phones[uid]!.get<{ meta: ReminderMeta }>('redpacket/pending')).meta
  for (const used of [1, 2, 3]) {
    await send({ gid: 102, amount: 1, counts: 9 })
    // Asking twice must not raise `used`, because each packet counts once a day. The third packet
    // still pops up, since only two were known before it.
    expect([await ask(1), await ask(1)]).toEqual(Array.from({ length: 2 }, () => ({ can_popup: true, has_subscription: false, quota: 3, used })))
  }
  await send({ gid: 102, amount: 1, counts: 9 })
  // The fourth packet exceeds the quota and isn't counted, so `used` stays at 3. Member 2 has an
  // assistant and therefore no limit.
  expect([await ask(1), await ask(2)]).toMatchObject([{ can_popup: false, used: 3 }, { can_popup: true, has_subscription: true }])
})

it('refuses payment if the receiver has blocked the sender since the order', async () => {
  const { message: { tid } } = await order({ uid: 1, amount: 5 })
  // Member 1 blocks the sender between order and payment, so the refusal has to come from the
  // check during delivery. It must undo the payment as well, leaving neither a charge nor a
  // packet.
  app.data.add(blocks, { uid: 1, fuid: SENDER })
  const before = balance(SENDER)
  expect(await phones[SENDER]!.post('credit/pay', { tid, passport: passportOf(SENDER) })).toMatchObject({ type: 'error' })
  expect(balance(SENDER)).toBe(before)
  expect(app.data.find(redpackets, { tid })).toBeUndefined()
})

it('refunds the rest once, after a day or when a manager requests it', async () => {
  const ids = [await send({ gid: 102, amount: 10, counts: 3 }), await send({ gid: 102, amount: 10, counts: 3 })]
  await phones[2]!.get('redpacket/grab', { id: ids[0] })
  const before = balance(SENDER)
  // Shares are random, so the amounts to be refunded are read from the packets after the first
  // claim.
  const left = app.data.rows(redpackets).map(({ shares }) => shares.reduce((total, share) => total + share, 0))
  expect(await phones[2]!.get('redpacket/sendback', { id: ids[0] })).toMatchObject({ type: 'error', message: '您无权进行该操作' })
  // Three simultaneous requests must pay the rest back only once.
  await Promise.all([1, 1, 4].map(uid => phones[uid]!.get('redpacket/sendback', { id: ids[0] })))
  expect(balance(SENDER)).toBe(before + left[0]!)
  expect(await phones[3]!.get('redpacket/grab', { id: ids[0] })).toMatchObject({ message: '该红包已过期' })

  // One second more than a day, to pass `expires`. Only `Date` is faked, so timers and pending
  // requests keep running normally.
  vi.useFakeTimers({ now: Date.now() + 86_401_000, toFake: ['Date'] })
  // The packet is refused by its expiry time alone, before any refund has marked it as returned.
  expect(await phones[3]!.get('redpacket/grab', { id: ids[1] })).toMatchObject({ message: '该红包已过期' })
  refundExpiredPackets(app.data)
  // The second run finds nothing, because the first set `returned`. The packet sent back by hand
  // is skipped for the same reason.
  refundExpiredPackets(app.data)
  vi.useRealTimers()
  expect(balance(SENDER)).toBe(before + left[0]! + left[1]!)
})

it('grants flow tickets for packets to groups, but not again for refunded money', async () => {
  const before = tickets(SENDER)
  const id = await send({ gid: 102, amount: 10, counts: 3 })
  // 1000 cents at 20 tickets per 100 yuan make 2 tickets, or 200 hundredths.
  expect(tickets(SENDER)).toBe(before + 200)
  await phones[SENDER]!.get('redpacket/sendback', { id })
  await send({ gid: 102, amount: 10, counts: 3 })
  // Two packets less one refund leave 1000 cents given, worth the 2 tickets already earned. The
  // next packet raises this to 2000 cents, worth 4, so 2 more are granted.
  expect(tickets(SENDER)).toBe(before + 200)
  await send({ gid: 102, amount: 10, counts: 3 })
  expect(tickets(SENDER)).toBe(before + 400)
})

it.each([
  ['opens the packet themselves', async (id: number) => {
    await phones[SENDER]!.get('redpacket/grab', { id })
  }],
  ['gets it back in the group', async (id: number) => {
    await phones[2]!.get('redpacket/grab', { id })
    await phones[SENDER]!.get('redpacket/grab', { id: await send({ gid: 102, amount: 10, counts: 1 }, 2) })
  }],
  ['gets it back in private', async (id: number) => {
    await phones[2]!.get('redpacket/grab', { id })
    // A private packet isn't income from a group, so it is deducted as money paid back by somebody
    // who opened the sender's packet, up to the amount they took.
    await phones[SENDER]!.get('redpacket/grab', { id: await send({ uid: SENDER, amount: 10 }, 2) })
  }],
])('grants flow tickets once to a member who sends the same money repeatedly and %s', async (_, bringBack) => {
  // Member 2 may earn tickets for sending the money back to the group, so both balances count
  // together.
  const all = () => tickets(SENDER) + tickets(2)
  // The first round may earn tickets, so the comparison starts after it.
  await bringBack(await send({ gid: 102, amount: 10, counts: 1 }))
  const before = all()
  for (let round = 0; round < 3; round++)
    await bringBack(await send({ gid: 102, amount: 10, counts: 1 }))
  expect(all()).toBe(before)
})

// These fail when ordering, before any payment. Five cents can't fill 10 shares of at least one
// cent, and 1.005 yuan isn't a whole number of cents.
it.each([
  [{ gid: 102, amount: 0.05, counts: 10 }, '每个红包至少0.01元'],
  [{ gid: 102, amount: 0.05, counts: 10, asset: 'netpoints' }, '每个福袋至少0.01个'],
  [{ gid: 102, amount: 5, counts: 0 }, '请填写红包个数'],
  [{ gid: 102, amount: 50, counts: 101 }, '红包数量过多'],
  [{ gid: 102, amount: -5, counts: 1 }, '请输入正确的红包金额'],
  [{ gid: 102, amount: 1.005, counts: 1 }, '请输入正确的红包金额'],
  [{ gid: 102, amount: 1, touid: 8 }, '该成员已不在群内'],
  [{ gid: 101, amount: 1, counts: 1 }, '您还不是该群成员'],
])('%o is refused', async (body, message) => expect(await order(body)).toMatchObject({ type: 'error', message }))

it('allows one draw for each chance', async () => {
  const before = balanceOf(app.data, 7, 'network_points')
  const replies = await Promise.all(Array.from({ length: 5 }, () => phones[7]!.post<{ type: string, message: { amount: string } }>('redpacket/fudaiDraw', {})))
  // Rounding is needed because a product such as 0.29 * 100 falls just below 29 in floating point.
  const won = replies.filter(({ type }) => type === 'success').map(({ message }) => Math.round(Number(message.amount) * 100))
  expect(won).toHaveLength(3)
  expect(balanceOf(app.data, 7, 'network_points')).toBe(before + won.reduce((total, cents) => total + cents, 0))
})

it('grants chances only for the first three packets of a day', async () => {
  for (let sent = 0; sent < 4; sent++)
    await send({ uid: 1, amount: '0.01' })
  // `grantDraw` counts the packet just sent, so the fourth sees 4 packets today and adds no
  // chance.
  expect(await phones[SENDER]!.get('redpacket/fudaiInfo')).toMatchObject({ enabled: true, available_chances: 3 })
})
