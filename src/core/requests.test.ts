/*
 * Checks requests and uploads from the call down to a mocked transport and back: what is sent, and
 * how an answer or a failure becomes data, a rejection, a message, a mask or a redirect. `send`
 * plays the server, and the tests read its last call, the toast, the mask and the navigation
 * mocks. Session, storage and configuration are shared state, so they are set anew before each
 * test. Several tests change the page or the member between sending and answering, since a reply
 * must be judged by the situation in which its request was sent.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { ShallowRef } from 'vue'
import { on } from '@/platform/events'
import { request as send, uploadFile } from '@/platform/http'
import { pageStack, topPage, type OpenPage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { endResult, hideToast, ui } from '@/platform/ui'
import { siteConfig } from '@/siteConfig'
import { changeOrReload } from '@/utils/requests/changeOrReload'
import { initsys } from './configuration'
import { back, navito } from './navigation'
import { toast } from './replies'
import { ask, get, post } from './requests'
import { initialState, state } from './state'
import { upload } from './uploads'

vi.mock('@/platform/http', () => ({ request: vi.fn(), uploadFile: vi.fn() }))
vi.mock('@/platform/pages', async original => ({ ...await original(), topPage: vi.fn() }))
vi.mock('./navigation', async original => ({ ...await original(), back: vi.fn(), navito: vi.fn() }))
vi.mock('./session', () => ({ login: vi.fn() }))

const reply = (data: unknown) => ({ status: 200, data, headers: new Headers() })
const lastCall = () => vi.mocked(send).mock.lastCall?.[0]

beforeEach(() => {
  // Forgets the calls, not the return values: a page that one test puts on top stays there for the
  // next.
  vi.clearAllMocks()
  storage.clear()
  hideToast()
  Object.assign(state, initialState())
  state.userinfo = { uid: 7, groupid: 1, avatar: '', token: 'secret' }
  // An empty record has neither `type` nor `message`, so by default a request succeeds with data
  // and shows nothing.
  vi.mocked(send).mockResolvedValue(reply({}))
})

it('sends credentials to the servers of the installation only', async () => {
  storage.set('velmora_active_session_id', 's1')
  await post('album/post', { text: 'a' })
  expect(lastCall()?.headers).toMatchObject({ 'X-AUTH-TOKEN': 'secret', 'X-SESSION-ID': 's1' })
  expect(lastCall()?.data).toEqual({ text: 'a', inajax: 1, submit: 1, requestid: expect.any(String), deviceplatform: 'android', authkey: 'secret' })

  // The second address continues the text before `/app/` with `.else.test`, so its host begins
  // like the installation's own. Comparing only the beginning would send the credentials there.
  for (const address of ['https://else.test/x', `${siteConfig.siteroot.replace('/app/', '.else.test/app/')}`]) {
    await get(address)
    // Searches the whole call, so that a credential in the address or the data is noticed as well
    // as one in the headers.
    expect(JSON.stringify(lastCall())).not.toMatch(/secret|s1/)
  }
  // The site root from the configuration counts as part of the installation too: the address that
  // got no token above now gets it.
  state.system = { ...state.system, siteroot: 'https://else.test/' }
  await get('https://else.test/x')
  expect(lastCall()?.headers).toMatchObject({ 'X-AUTH-TOKEN': 'secret' })
})

it.each([
  ['network', {}, '网络链接失败'],
  ['timeout', {}, '网络链接失败'],
  ['network', { quiet: true }, undefined],
  ['abort', {}, undefined],
])('a request without a reply (%s, %j) shows %j and rejects', async (reason, options, text) => {
  vi.mocked(send).mockRejectedValue({ reason })
  await expect(get('x', {}, { mask: true, ...options })).rejects.toMatchObject({ name: 'CallFailed', reason })
  expect(ui.toast?.text).toBe(text)
  // The mask must also go when a request fails, or the page would stay covered.
  expect([state.loading, ui.mask]).toEqual([false, undefined])
})

it('tells only once that a change and the reload after it have failed', async () => {
  let reloading: Promise<unknown> | undefined
  let fail = (_reason: unknown) => {}
  // The POST fails at once, while the reload stays open until `fail` is called. This leaves time
  // to hide the first message, so that a second one would be seen.
  vi.mocked(send).mockRejectedValueOnce({ reason: 'network' }).mockReturnValueOnce(new Promise((_, reject) => fail = reject))
  await expect(changeOrReload(post('x'), () => reloading = get('y'))).rejects.toThrow()
  expect(ui.toast?.text).toBe('网络链接失败')
  hideToast()
  fail({ reason: 'timeout' })
  await expect(reloading).rejects.toThrow()
  expect(ui.toast).toBeUndefined()
})

// A reload is told apart from a new action by whether the success is still being shown.
// `endResult` ends that state without hiding the toast, and from then on failures and refusals are
// told again.
it('lets no failed reload replace the success before it, but tells at once that the next action has failed', async () => {
  const fail = async () => {
    vi.mocked(send).mockRejectedValueOnce({ reason: 'network' })
    await get('x').catch(() => {})
    return ui.toast?.text
  }
  const refuse = async () => {
    vi.mocked(send).mockResolvedValueOnce(reply({ type: 'error', message: '系统繁忙' }))
    await ask('x')
    return ui.toast?.text
  }
  toast('购买成功')
  expect([await fail(), await refuse()]).toEqual(['购买成功', '购买成功'])
  endResult()
  expect([await fail(), await refuse()]).toEqual(['网络链接失败', '系统繁忙'])

  // A "loading" toast isn't a result, so a failure replaces it.
  toast('正在保存…', undefined, 'loading')
  expect(await fail()).toBe('网络链接失败')

  toast('购买成功')
  // The request starts while the success is shown, but fails after it was hidden. `isResultShown`
  // is asked at the time of the failure, so this one is told.
  const reload = fail()
  hideToast()
  expect(await reload).toBe('网络链接失败')
})

// The first row has a `type` but no `message`, and isn't an error, so it is data. For the other
// three, `ask` shows a text and resolves to undefined instead of rejecting.
it.each([
  [{ list: [], type: 'group' }, { list: [], type: 'group' }, undefined],
  [{ message: '已解散', type: 'error' }, undefined, '已解散'],
  [null, undefined, '敬请期待'],
  ['<html>', undefined, '网络链接失败'],
])('ask: the reply %j gives %j and shows %j', async (body, data, text) => {
  vi.mocked(send).mockResolvedValue(reply(body))
  expect(await ask('x')).toEqual(data)
  expect(ui.toast?.text).toBe(text)
})

it.each([
  ['the page that asked', {}, false, 1],
  ['no page that is to stay', { stay: true }, false, 0],
  ['no page that was opened meanwhile', {}, true, 0],
])('a refusal closes %s', async (_, options, hasMoved, closed) => {
  vi.useFakeTimers()
  vi.mocked(back).mockClear()
  vi.mocked(topPage).mockReturnValue({ id: 1 } as OpenPage)
  vi.mocked(send).mockResolvedValue(reply({ message: '已解散', type: 'error', redirect: '' }))
  const asking = ask('x', {}, options)
  // Runs before the answer is handled: even a resolved promise continues only after the current
  // code, so page 1 has asked and page 2 is on top when the refusal arrives.
  if (hasMoved)
    vi.mocked(topPage).mockReturnValue({ id: 2 } as OpenPage)
  await asking
  vi.runAllTimers()
  expect(back).toHaveBeenCalledTimes(closed)
  vi.useRealTimers()
})

// Page 1 sends the order in both cases. If page 2 is on top at the reply, the cashier isn't
// opened, and the toast says instead where the order can be found.
it.each([
  ['replaces the page that sent the request', 1, 1],
  ['replaces no page that was opened meanwhile', 2, 0],
])('a new order %s by the cashier', async (_, pageAtReply, opened) => {
  vi.useFakeTimers()
  vi.mocked(topPage).mockReturnValue({ id: 1 } as OpenPage)
  const ordering = (async () => {
    await post('member/vip')
    // No page id is given. Right after the awaited answer, `speakingPage` still names the page
    // that sent the request, not the one on top.
    toast('即将进入支付...', 'credit/pay?tid=1', 'success')
  })()
  vi.mocked(topPage).mockReturnValue({ id: pageAtReply } as OpenPage)
  await ordering
  expect(ui.toast?.text.includes('我的订单')).toBe(!opened)
  vi.runAllTimers()
  expect(navito).toHaveBeenCalledTimes(opened)
  vi.useRealTimers()
})

// The refusal is shown in each case, but its redirect needs the asking page on top. A `page` of 0
// stands for one that is closed and equals no open page, so nothing is opened.
it.each([
  ['replaces the page that has asked for it', undefined, 1, 1],
  ['replaces no page that was opened meanwhile', undefined, 2, 0],
  ['replaces no page when the one that has asked is closed', 0, 1, 0],
])('a refused upload %s', async (_, page, pageAtReply, opened) => {
  vi.useFakeTimers()
  vi.mocked(topPage).mockReturnValue({ id: 1 } as OpenPage)
  vi.mocked(uploadFile).mockResolvedValueOnce(reply({ type: 'error', message: '请先绑定手机号', redirect: 'bind/mobile' }))
  const uploading = upload(new Blob(['a']), { page })
  vi.mocked(topPage).mockReturnValue({ id: pageAtReply } as OpenPage)
  await expect(uploading).rejects.toMatchObject({ reason: 'upload' })
  expect(ui.toast?.text).toBe('请先绑定手机号')
  vi.runAllTimers()
  expect(navito).toHaveBeenCalledTimes(opened)
  vi.useRealTimers()
})

// The first route only reads. The second isn't in the list of acting routes, but its `requestid`
// marks it as a change. The last two are listed; `mvideo.preview` is found because dots are turned
// into slashes before the comparison.
it.each([
  ['comment', {}, true],
  ['comment/praise', { requestid: '1' }, false],
  ['redpacket/sendback', {}, false],
  ['mvideo.preview', {}, false],
])('the GET %s with %j may be sent again while it is unanswered: %s', async (route, options, isRepeated) => {
  await get(route, {}, options)
  expect(lastCall()?.onlyReads).toBe(isRepeated)
})

it('repeats an unanswered POST with the same request id, until another POST to the subject follows', async () => {
  const ids: unknown[] = []
  // The second POST repeats the lost first one and keeps its id. The third follows an answered one
  // and gets a new id. It is lost too, but `album/delete` has the same subject, `album`, so the
  // fifth isn't taken for its repetition.
  for (const [route, isLost] of [['album/post', true], ['album/post', false], ['album/post', true], ['album/delete', false], ['album/post', false]] as const) {
    if (isLost)
      vi.mocked(send).mockRejectedValueOnce({ reason: 'network' })
    await post(route, { text: 'a' }, { quiet: true }).catch(() => {})
    ids.push(lastCall()?.data?.requestid)
  }
  // The ids are generated, so each is replaced by the position where it first occurs: a 0 in
  // second place means that the first id was sent again.
  expect(ids.map(id => ids.indexOf(id))).toEqual([0, 0, 2, 3, 4])
})

it('covers only the page that waits for an answer', async () => {
  const show = (...ids: number[]) => {
    vi.mocked(topPage).mockReturnValue({ id: ids.at(-1) } as OpenPage);
    // Replaces the whole array, because a shallow ref doesn't notice changes inside it.
    (pageStack as ShallowRef<OpenPage[]>).value = ids.map(id => ({ id }) as OpenPage)
  }
  let answer = () => {}
  vi.mocked(send).mockImplementationOnce(() => new Promise(resolve => answer = () => resolve(reply({}))))
  show(1, 2)
  const payment = post('credit/pay', {}, { mask: true })
  // The payment of page 2 is unanswered all the while. Page 3 above it isn't covered, page 2 is
  // covered again on return, and page 1 stays free once page 2 is closed.
  const masks = [[1, 2, 3], [1, 2], [1]].map((stack) => {
    show(...stack)
    return ui.mask
  })
  expect(masks).toEqual([undefined, '加载中', undefined])
  answer()
  await payment
  show(1, 2)
  expect([state.loading, ui.mask]).toEqual([false, undefined])
})

it('shows the mask until the last request that uses it has ended', async () => {
  // Takes away the page that the test before has left on top.
  vi.mocked(topPage).mockReturnValue(undefined)
  const ends: (() => void)[] = []
  vi.mocked(send).mockImplementation(() => new Promise(resolve => ends.push(() => resolve(reply({})))))
  const calls = [get('a', {}, { mask: true }), get('b', {}, { mask: true }), get('c')]
  // Ends `c`, which uses no mask. `ends` is in the order of sending and must be filled by now, so
  // the test relies on `get` reaching `send` without waiting first.
  ends[2]?.()
  ends[0]?.()
  await calls[0]
  expect([state.loading, ui.mask]).toEqual([true, '加载中'])
  ends[1]?.()
  await calls[1]
  expect([state.loading, ui.mask]).toEqual([false, undefined])

  const late = get('d', {}, { mask: true })
  // A toast drops the mask while `d` is still unanswered. When `d` ends later, it must not take
  // away the mask that `e` has put up since.
  toast('好')
  expect([state.loading, ui.mask]).toEqual([false, undefined])
  const next = get('e', {}, { mask: true })
  ends[3]?.()
  await late
  expect(state.loading).toBe(true)
  ends[4]?.()
  await next
  expect(state.loading).toBe(false)
})

it('ends the session that the server declares over, not a later one', async () => {
  const ended = vi.fn()
  const stop = on('SessionInvalidated', ended)
  const over = { error_code: 'SESSION_INVALIDATED', message: '下线', type: 'error' }
  vi.mocked(send).mockResolvedValue(reply(over))
  await expect(get('x')).rejects.toMatchObject({ reason: 'session' })
  expect(ended).toHaveBeenCalledTimes(1)

  const old = get('x')
  // The token changes before the reply to `old` is handled. The request still rejects, but the
  // event isn't sent again, as it would end the newer session.
  state.userinfo = { ...state.userinfo, token: 'newer' }
  await expect(old).rejects.toMatchObject({ reason: 'session' })
  expect(ended).toHaveBeenCalledTimes(1)
  stop()
})

it('reloads the configuration once for a new release stamp', async () => {
  const requested = () => vi.mocked(send).mock.calls.filter(([{ url }]) => url.includes('r=appconfig')).length
  // The configuration is refused, so it brings no new stamp, and the later GETs report a release
  // that still differs. One reload must do all the same.
  vi.mocked(send).mockImplementation(async ({ url }) => reply(url.includes('appconfig') ? { message: '', type: 'error' } : { releasedate: '5' }))
  // The stamp arrives as the text "5" and must equal the number 5, or every reply would cause a
  // reload.
  state.system = { ...state.system, releasedate: 5 }
  await get('advs')
  expect(requested()).toBe(0)

  state.system = { ...state.system, releasedate: 4 }
  // Neither a POST nor `appmain` sets off the reload, though both replies carry the differing
  // stamp.
  await Promise.all([post('advs'), get('appmain')])
  expect(requested()).toBe(0)
  await Promise.all([get('advs'), get('navigation'), get('advs')])
  await get('advs')
  expect(requested()).toBe(1)
  // A direct call isn't held back by the reload that was already tried.
  await initsys()
  expect(requested()).toBe(2)
})

it('gives the uploaded file, or shows why the upload failed', async () => {
  const file = new Blob(['a'])
  // The `message` of this success is a record, the uploaded file itself, and is what `upload`
  // gives back.
  vi.mocked(uploadFile).mockResolvedValueOnce(reply({ type: 'success', message: { path: 'p', url: 'u' } }))
  expect(await upload(file, { fields: { resfrom: 'album' } })).toEqual({ path: 'p', url: 'u' })
  expect(vi.mocked(uploadFile).mock.lastCall?.[0].fields).toMatchObject({ resfrom: 'album', type: 'image', submit: 1 })

  // An unreadable body gets the general text, a refusal its own. Both reject with the same reason
  // and end the loading state.
  for (const [body, text] of [['<html>', '上传失败'], [{ type: 'error', message: '太大' }, '太大']]) {
    vi.mocked(uploadFile).mockResolvedValueOnce(reply(body))
    await expect(upload(file)).rejects.toMatchObject({ reason: 'upload' })
    expect(ui.toast?.text).toBe(text)
    expect(state.loading).toBe(false)
  }
})

it('rejects a reply that arrives after another member has signed in', async () => {
  vi.mocked(send).mockImplementation(async () => {
    // The member changes while the request is under way. The balance belongs to member 7 and must
    // not reach the screen of member 8.
    state.userinfo = { uid: 8, groupid: 1, avatar: '', token: 'other' }
    return reply({ balance: 5 })
  })
  await expect(get('credit')).rejects.toMatchObject({ reason: 'session' })
})
