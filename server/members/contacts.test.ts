// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import type { ContactsPageReply } from '../../src/pages/index/index/contacts/contacts.dto'
import type { ContactsSyncReply } from '../../src/store/contacts/contacts.dto'
import type { ContactsManifest, ContactsWindow } from '../../src/store/contactsDirectory/contactsDirectory.dto'
import type { OrvaneServer } from '../app'
import { friendships } from '../data/relations'
import { type Phone, phone, start } from '../testing'
import { letterOf } from './contacts'

let app: OrvaneServer
let lin: Phone

beforeEach(() => {
  [app, lin] = start(1)
})

const sync = (query = {}) => lin.get<ContactsSyncReply>('friend.contacts_sync', { mode: 'snapshot', ...query })
/**
 * Hands back the version and digest of an earlier reply, as a phone does that has kept that list.
 */
const delta = ({ ver, digest }: ContactsSyncReply) => sync({ mode: 'delta', since: ver, digest })

// The space before "bob" is trimmed, and 单 gets S because it is read as a surname. An emoji, a
// digit and an empty name all fall under "#".
it.each([['陈默', 'C'], ['单田芳', 'S'], [' bob', 'B'], ['🌙夜', '#'], ['007', '#'], ['', '#']])('sorts "%s" under %s', (name, letter) => {
  expect(letterOf(name)).toBe(letter)
})

it('sends only changes since the last sync', async () => {
  const whole = await sync()
  // Joining letter and uid checks the order of the rows and their letters at once.
  expect(whole.rows?.map(({ u, l }) => l + u)).toEqual(['A3', 'B4', 'C2'])
  expect(await delta(whole)).toMatchObject({ unchanged: true })

  // The remark replaces the nickname for sorting, so member 4 moves from B to X.
  await lin.post('member', { uid: 4, setremark: 'true', remark: '小鱼' })
  // Ended from the other side: the friend disappears from this member's list although they did
  // nothing themselves.
  await phone(app, 3).post('member.rmfriend', { uid: 1 })
  const changes = await delta(whole)
  // The removed member 3 isn't among the changed rows; a phone notices the removal because 3 is
  // missing from the full list of uids.
  expect(changes).toMatchObject({ mode: 'delta', total: 2, fuids: [2, 4], changed: [{ u: 4, l: 'X', r: '小鱼' }] })
  // The last event must announce the same version that the sync returns, or a phone would think
  // its fresh list outdated.
  expect(changes.ver).toBe(lin.events.findLast(({ type }) => type === 'friend.contacts.changed')?.revision)
  expect(await delta(changes)).toMatchObject({ unchanged: true })
  // The version is current, but the digest doesn't fit it, so the whole list is sent instead of
  // changes.
  expect(await delta({ ...changes, digest: '1:4:0' })).toMatchObject({ mode: 'snapshot' })
})

it('notifies friends of a new nickname', async () => {
  const whole = await sync()
  // Member 2 has no remark in this list, so the new nickname is shown and moves the row from C to
  // Z.
  await phone(app, 2).post('member.account', { setkey: 'nickname', setvalue: '周舟' })
  const changes = await delta(whole)
  expect(changes).toMatchObject({ mode: 'delta', total: 3, changed: [{ u: 2, l: 'Z', r: '周舟' }] })
  expect(changes.ver).toBe(lin.events.findLast(({ type }) => type === 'friend.contacts.changed')?.revision)
})

it('pages a long list without gaps or duplicates', async () => {
  const busy = phone(app, 41)
  // The first page is shorter than the others. Page 2 must start at row 50, not 200, and page 7 at
  // 50 + 5 * 200 = 1050, which leaves 150 of the 1200 rows.
  const pages = await Promise.all([1, 2, 7].map(page => busy.get<ContactsPageReply>('friend.contacts_page', { page, pagesize: page === 1 ? 50 : 200 })))
  expect(pages.map(({ list }) => list.length)).toEqual([50, 200, 150])
  const { rows } = await busy.get<ContactsSyncReply>('friend.contacts_sync', { mode: 'snapshot' })
  expect(pages[1]?.list[0]?.fuid).toBe(rows?.[50]?.u)
  expect(rows).toHaveLength(1200)
})

it('pages the friends of a letter in both directions, and refuses an outdated revision', async () => {
  const busy = phone(app, 41)
  // The revision is declared on the next line and read only when the function is called, so no
  // window may be asked for before the manifest has arrived.
  const ask = (query: object) => busy.get<ContactsWindow>('friend.contacts_window', { revision, limit: 20, letter: 'D', ...query })
  const { revision, total, buckets, first_window } = await busy.get<Extract<ContactsManifest, { unchanged: false }>>('friend.contacts_manifest')
  const { rows = [] } = await busy.get<ContactsSyncReply>('friend.contacts_sync', { mode: 'snapshot' })
  const ofLetter = rows.filter(({ l }) => l === 'D')
  // The complete snapshot serves as the reference for the total, the first row and the count under
  // D.
  expect([total, first_window?.rows[0], buckets.find(({ l }) => l === 'D')?.c]).toEqual([1200, rows[0], ofLetter.length])

  const first = await ask({})
  expect(first).toMatchObject({ rows: ofLetter.slice(0, 20), has_before: false, has_after: true })
  expect(await ask({ after_fuid: first.last_fuid })).toMatchObject({ rows: ofLetter.slice(20, 40), has_before: true })
  // A bound above all uids of the letter gives its last rows, as when scrolling up from the end.
  expect(await ask({ before_fuid: 2 ** 31 - 1 })).toMatchObject({ rows: ofLetter.slice(-20), has_after: false })

  expect(await busy.get('friend.contacts_manifest', { known_revision: revision })).toMatchObject({ unchanged: true })
  // A new remark changes the version of the list, so the window below, still asked for with the
  // old revision, is refused.
  await busy.post('member', { uid: 1001, setremark: 'true', remark: '小鱼' })
  expect(await ask({})).toMatchObject({ ok: false, stale: true })
})

it('assigns letters to friends who have none yet or were renamed', async () => {
  const uids = async () => (await lin.get<ContactsPageReply>('friend.contacts_page', { page: 1 })).list.map(({ fuid, letter }) => letter + fuid)
  // Puts the list in the state before any letter was assigned; the next request has to fill them
  // in before it sorts.
  app.data.change(friendships, { uid: 1 }, { letter: '' })
  expect(await uids()).toEqual(['A3', 'B4', 'C2'])
  await phone(app, 2).post('member.account', { setkey: 'nickname', setvalue: '007' })
  await lin.get('member.makefriend', { uid: 5, confirmfriend: 'yes' })
  // The renamed member 2 goes to the end, since "#" sorts after the letters, and the new friend 5
  // gets a letter without a separate step.
  expect(await uids()).toEqual(['A3', 'B4', 'X5', '#2'])
})

it('reveals the mobile numbers to both members after an accepted exchange', async () => {
  const fish = phone(app, 4)
  const ask = () => lin.get('contact.getContactInfo', { target_uid: 4, exchange_type: 'phone' })
  expect(await ask()).toMatchObject({ type: 'error' })
  await lin.post('contact.requestExchange', { target_uid: 4, exchange_type: 'phone' })
  // The request reaches the other phone as a chat message, whose id the answer needs.
  const { mid } = fish.events.find(({ type }) => type === 'dialog')!
  const answer = { requester_uid: 1, exchange_type: 'phone', message_id: mid, action: 'accept' }
  expect(await fish.post('contact.replyExchange', answer)).toMatchObject({ type: 'success', data: { contact_info: '13800000001' } })
  // The same answer again is refused, because the request is no longer pending.
  expect(await fish.post('contact.replyExchange', answer)).toMatchObject({ type: 'error' })
  expect(await ask()).toMatchObject({ contact_info: '13800000004' })
  expect((await sync()).rows?.find(({ u }) => u === 4)?.f).toBe(8)

  // Ending the friendship also ends the right to read the number.
  await fish.post('member.rmfriend', { uid: 1 })
  expect(await ask()).toMatchObject({ type: 'error' })
})
