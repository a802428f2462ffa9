/*
 * Runs start, reload, `cacheclear` and sign-out against a mocked HTTP module and checks what ends
 * up in the state and in storage. `answer` scripts the replies to "appconfig" and `requested`
 * lists the requests made for it. Storage and state are reset before each case, but within a case
 * the steps build on one another, so their order matters.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { on } from '@/platform/events'
import { request as send } from '@/platform/http'
import { storage } from '@/platform/storage'
import { ui } from '@/platform/ui'
import { useRootStore } from '@/store/root'
import { cacheclear } from './cacheClear'
import { init, initsys } from './configuration'
import type { AppConfigReply, SystemConfig } from './configuration.dto'
import { keepOnReload } from './persistentKeys'
import { logout } from './session'
import { defaultSystem, initialState, state } from './state'

vi.mock('@/platform/http', () => ({ request: vi.fn(), uploadFile: vi.fn() }))

const cacheKey = '_zud_velmora_system_session__1'
const member = (uid: number, token = `token${uid}`) => ({ uid, groupid: 1, avatar: '', token })
const visitor = { uid: 0, groupid: 0, avatar: '', token: '' }
const tab = { key: 'home', name: '首页' }

/**
 * `system` overrides single fields of the defaults, whereas `more` comes last and replaces whole
 * top-level fields.
 */
function configuration(who: AppConfigReply['member'], system: Partial<SystemConfig> = {}, more: Partial<AppConfigReply> = {}): AppConfigReply {
  const runshow = { ...defaultSystem.runshow, tabbar: [tab] }
  return { system: { ...defaultSystem, runshow, ...system }, style: { navbg: 'bg-blue', footbg: 'bg-red' }, member: who, ...more }
}

/** Answers "appconfig" with the given replies in turn, and repeats the last one. */
function answer(...replies: unknown[]) {
  vi.mocked(send).mockImplementation(async ({ url }) => {
    // Other routes get an empty record and use up no reply, so requests in the background can't
    // shift the sequence.
    const data = !url.includes('r=appconfig') ? {} : replies.length > 1 ? replies.shift() : replies[0]
    return { status: 200, data, headers: new Headers() }
  })
}

const requested = () => vi.mocked(send).mock.calls.map(([options]) => options).filter(({ url }) => url.includes('r=appconfig'))
const inited = vi.fn()
on('CoreInited', inited)
// Registered once for all cases: keys that begin with `draft` stand for data that must outlast a
// new configuration of the same member.
keepOnReload(key => key.startsWith('draft'))

beforeEach(() => {
  vi.clearAllMocks()
  storage.clear()
  // The case of the closed site ends with its notice still open.
  ui.modal?.settle({ confirmed: false, text: '' })
  // Assigned into the existing object, because the imported modules hold a reference to it.
  Object.assign(state, initialState())
})

it('requests the configuration at the first start only', async () => {
  answer(configuration(member(7), {}, { langs: { a: 'b' }, userset: { ...state.userset, remind_voice: 0 } }))
  await init()
  expect(requested()[0]?.data).toMatchObject({ v: '1.3.22' })
  expect(requested()[0]?.data).not.toHaveProperty('state')
  // The reply says `bg-red` for `footbg`, yet the state is expected to hold `bg-blue`, the value
  // of `navbg`.
  expect(state).toMatchObject({ inited: true, connected: true, langs: { a: 'b' }, style: { footbg: 'bg-blue' } })

  for (let start = 0; start < 2; start++) {
    // Resetting the state but not the storage imitates a restart, so the member and the settings
    // can only come from what the first start stored.
    Object.assign(state, initialState())
    await init()
    expect(state).toMatchObject({ inited: true, userinfo: { uid: 7 }, userset: { remind_voice: 0 } })
  }
  expect(requested()).toHaveLength(1)
  expect(inited).toHaveBeenCalledTimes(3)
})

it('requests the configuration again after the site was closed, as the stored member', async () => {
  storage.set(cacheKey, configuration(member(7), { closesystem: true }))
  answer(configuration(member(7)))
  await init()
  expect(requested()[0]?.headers).toMatchObject({ 'X-AUTH-TOKEN': 'token7' })
  expect(state).toMatchObject({ inited: true, userinfo: { uid: 7 } })
})

it.each([
  ['the stored configuration', {}, 0],
  ['a new one', { closesystem: true }, 1],
])('keeps the stored member with %s, whatever hand-over token a link brings', async (_, system, requests) => {
  storage.set(cacheKey, configuration(member(7), system))
  storage.set('draft1', 'text')
  answer(configuration(member(7)))
  await init('foreign')
  await initsys('foreign')
  // `initsys` makes one request in either row; `init` adds another only when the stored
  // configuration says that the site is closed.
  expect(requested()).toHaveLength(requests + 1)
  expect(requested().every(({ data }) => !('state' in data!))).toBe(true)
  expect(state.userinfo).toMatchObject(member(7))
  expect(storage.get('draft1')).toBe('text')

  // A reply that names a visitor must not sign out the stored member.
  answer(configuration(visitor))
  await initsys()
  expect(state.userinfo).toMatchObject(member(7))
})

it('keeps the current member when an earlier session sent the request', async () => {
  state.userinfo = member(7)
  answer(configuration(member(7), { name: 'New' }))
  // Not awaited, so that the member changes while the request is under way. The system part of the
  // reply still applies, but its member doesn't replace member 9.
  const load = initsys()
  state.userinfo = member(9)
  await load
  expect(state).toMatchObject({ system: { name: 'New' }, userinfo: { uid: 9 } })

  answer(configuration(member(9), {}, { userset: { ...state.userset, text_size: 'xl' } }))
  const late = initsys()
  logout()
  await late
  expect(state).toMatchObject({ userinfo: { uid: 0 }, userset: initialState().userset })
  // `toMatchObject` tolerates additional keys, so a text size leaking in from the late reply needs
  // a check of its own.
  expect(state.userset).not.toHaveProperty('text_size')
})

it.each([
  ['a refusal', { message: '不行', type: 'error' }, '不行'],
  ['no configuration', { a: 1 }, '服务器连接失败'],
  ['half a configuration', { system: {}, member: member(7) }, '服务器连接失败'],
  ['a page of a proxy', '<html>', '服务器连接失败'],
])('applies nothing after %s', async (_, reply, text) => {
  answer(reply)
  expect(await initsys()).toBeUndefined()
  expect(state).toMatchObject({ inited: false, connected: false })
  expect(ui.toast?.text).toBe(text)
})

it('stops at the notice of a closed site', async () => {
  answer(configuration(member(7), { closesystem: true, closetext: '维护中' }))
  await initsys()
  expect(ui.modal).toMatchObject({ title: '系统维护通知', content: '维护中', showCancel: false })
  // `connected` is true because the server did answer, unlike after the unusable replies above;
  // only the start is held back.
  expect(state).toMatchObject({ inited: false, connected: true })
})

it('clears the caches with a new configuration, but not the drafts', async () => {
  state.userinfo = member(7)
  storage.set(cacheKey, configuration(member(7)))
  storage.set('velmora_active_session_id', 's7')
  storage.set('draft1', 'text')
  storage.set('snapshot', 1)
  // The first reply has the same `releasedate` as the stored record, so `snapshot` survives it.
  // The second one changes the date to 2, which triggers the clearing.
  answer(configuration(member(7)), configuration(member(7), { releasedate: 2 }))
  await initsys()
  expect(storage.keys()).toContain('snapshot')

  await initsys()
  expect(storage.keys()).not.toContain('snapshot')
  expect(storage.get('footMainNavs')).toEqual([tab])
  expect([storage.get('draft1'), storage.get('velmora_active_session_id')]).toEqual(['text', 's7'])

  // A different member in the reply removes the drafts as well, since they belong to member 7.
  answer(configuration(member(9)))
  await initsys()
  expect(storage.keys()).not.toContain('draft1')
})

it('keeps a visitor’s invitation while the first configuration arrives', async () => {
  storage.set('redirect_fromuid', 12)
  storage.set('snapshot', 1)
  answer(configuration(visitor))
  // Nothing is stored as configuration yet, so this reply clears `snapshot`, but the invitation
  // has to survive that.
  await init()
  expect(storage.get('redirect_fromuid')).toBe(12)
  expect(storage.keys()).not.toContain('snapshot')
})

it('removes everything of a member who signs out except the text size', async () => {
  answer(configuration(member(7), {}, { userset: { ...state.userset, text_size: 'xl' } }))
  await initsys()
  expect(useRootStore().textSize).toBe('xl')
  storage.set('draft1', 'text')
  cacheclear()
  // Clearing the caches spares the drafts; only the sign-out below removes them.
  expect(storage.get('draft1')).toBe('text')

  logout()
  expect(useRootStore().textSize).toBe('sm')
  // The complete list of keys is compared, so anything else left behind by the member fails the
  // case. Both sides are sorted because the order of the keys is irrelevant.
  expect(storage.keys().sort()).toEqual([cacheKey, '_system_client_session__1', 'footMainNavs', 'velmora_font_size_v1_1_7'].sort())
  expect(storage.get<AppConfigReply>(cacheKey)?.member.uid).toBe(0)
})

it('uploads a text size that only the phone has, once', async () => {
  storage.set('velmora_font_size_migration_v1_1_7', { version: 1, uniacid: 1, uid: 7, value: 'md' })
  const reply = configuration(member(7), {}, { userset: { ...state.userset, text_size: null } })
  // The server answers the upload of `md` with `lg`, a different value on purpose: it shows that
  // the state and the cache take over the server's answer and not the size that was sent.
  vi.mocked(send).mockImplementation(async ({ url }) => ({
    status: 200,
    data: url.includes('member.setting') ? { type: 'success', message: '', text_size: 'lg' } : reply,
    headers: new Headers(),
  }))
  await initsys()
  // The upload may still be running when `initsys` resolves.
  await vi.waitFor(() => expect(useRootStore().textSize).toBe('lg'))
  const sent = vi.mocked(send).mock.calls.filter(([{ url }]) => url.includes('member.setting'))
  // Matching against an array also checks its length, so a second upload would fail here.
  expect(sent.map(([{ data }]) => data)).toMatchObject([{ setkey: 'text_size', setvalue: 'md', migrate_if_unset: 'true' }])
  expect(storage.get<AppConfigReply>(cacheKey)?.userset?.text_size).toBe('lg')
  expect(storage.keys()).not.toContain('velmora_font_size_migration_v1_1_7')
})
