/*
 * Drives the state behind a chat page through the object that useConversation returns, on a
 * mounted page that renders nothing, and checks the rows, requests, drafts and cached copies that
 * result. The fake get and post only queue an entry in calls, and a test settles it with answer in
 * whatever order the case needs. Socket traffic is imitated with emitted platform events. A
 * typical run opens the page, mixes answers, events and editor input, then compares shownRows, the
 * requests still pending, or storage. The variable conversation is shared: opening a further
 * dialog page runs setup again and points it at the newer page.
 */
import { flushPromises, type VueWrapper } from '@vue/test-utils'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { cachereadsync, cachesetsync } from '@/core/cache'
import { CallFailed } from '@/core/callFailed'
import { type ConversationCache, clearConversation, markPlayed } from '@/core/conversationCache'
import { registerLoginConfirmModal } from '@/core/loginPrompt'
import { splitOlderCaches } from '@/core/olderConversationCaches'
import { outbox } from '@/core/outbox'
import { isKeptOnReload } from '@/core/persistentKeys'
import { get, post } from '@/core/requests'
import { initialState, state } from '@/core/state'
import { upload } from '@/core/uploads'
import type { UploadResult } from '@/core/uploads.dto'
import { emit } from '@/platform/events'
import { keptFile } from '@/platform/keptFiles'
import { goBack, openPage, topPage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { openTestPage } from '@/platform/testing'
import { qamsocket } from '@/qamsocket'
import type { ChatMessage } from '@/shared/chat'
import { confirmedMessages } from '@/utils/chat/postIntoChat'
import type { EditorContents } from '../screen/editor'
import type { DialogReply } from './conversation.dto'
import { startSending } from './outbox'
import { cancelMessage } from './recalling'
import { localFiles } from './uploads'
import { useConversation, type Conversation } from './useConversation'

// Vitest lifts these mocks above the imports, so the modules under test already receive the fakes.
// keptFile finds nothing unless a test overrides it, as the restart case does for a single lookup.
vi.mock('@/platform/keptFiles', () => ({ keepFile: async () => {}, keptFile: vi.fn(async () => {}), removeKeptFile: async () => {} }))
vi.mock('@/core/uploads', () => ({ upload: vi.fn() }))
vi.mock('@/core/requests', () => ({ ask: vi.fn(), get: vi.fn(), post: vi.fn(), request: vi.fn(), serve: vi.fn() }))

/**
 * A request that has been sent and not settled yet. answer resolves with any value, so a body of
 * the wrong shape, such as an HTML error page, can be delivered as well; fail rejects like a
 * broken network.
 */
interface Call { route: string, data: Record<string, unknown>, answer: (reply: unknown) => void, fail: () => void }

/** Pending requests, which the tests answer. */
let calls: Call[]
/**
 * Reassigned by setup whenever a dialog page is opened. Going back to an earlier page doesn't
 * restore it, so a test that returns has to keep its own reference.
 */
let conversation: Conversation
let app: VueWrapper

/**
 * Finds pending requests only, in the order they were sent. Index 0 is the oldest, and an empty
 * result means that nothing on that route is waiting for an answer.
 */
const waiting = (route: string, only = (_data: Call['data']) => true) => calls.filter(call => call.route === route && only(call.data))
/**
 * Loads of the newest messages and of older ones share the route "dialog"; the presence of the key
 * getchat, whatever its value, tells them apart.
 */
const newest = () => waiting('dialog', data => !('getchat' in data))
const history = () => waiting('dialog', data => 'getchat' in data)

/**
 * Settles one request and waits until the code has reacted, so follow-up requests are already in
 * calls afterwards. A missing call throws, which makes every use an assertion that the request was
 * sent. Leaving out the reply stands for a lost answer: the server may or may not have stored the
 * message.
 */
async function answer(call: Call | undefined, reply?: unknown) {
  if (!call)
    throw new Error('The request was not sent')
  // Taken out before it is settled. A follow-up on the same route, sent while the promises are
  // flushed, is then the one that waiting finds next.
  calls.splice(calls.indexOf(call), 1)
  if (reply)
    call.answer(reply)
  else
    call.fail()
  await flushPromises()
}

/**
 * The id doubles as addtime, so a higher id is also a later message. The default writer, uid 2, is
 * the peer; rows of the signed-in member have to pass uid 1.
 */
function row(id: number, message = `<p>${id}</p>`, uid = 2) {
  return { id, uid, highmode: 1, message, status: 1, isread: 0, addtime: id, nickname: `M${uid}`, special: { type: 'normal', value: '' } } as ChatMessage
}
/**
 * Derives firstid and lastid from the ends of the list, so the messages must be passed in
 * ascending order. Without messages both are undefined.
 */
const reply = (...messages: ChatMessage[]) => ({ title: 'Mei', messages, firstid: messages[0]?.id, lastid: messages.at(-1)?.id }) as unknown as DialogReply
/**
 * Strips the tags, so a row that still waits with its editor HTML and the stored row compare as
 * the same text.
 */
const texts = () => conversation.shownRows.value.map(({ message }) => message.replace(/<[^>]*>/g, ''))
const statuses = () => conversation.shownRows.value.map(({ status }) => status)
/**
 * The cached copy of the normal chat with cid 2 for the member with uid 1, which are the defaults
 * of open and beforeEach.
 */
const cached = () => cachereadsync<ConversationCache>('normal_2_1')

/** A fake editor with one line. */
function attachEditor() {
  // Holds the editor's content without tags. setContents and clear change it silently, whereas
  // type and insertText also report the input to the conversation, as a keystroke would.
  let text = ''
  // The text form ends with a line break even when the editor is empty. Typing "hi\n" is therefore
  // reported as "hi\n\n", which matters where an empty line sends the message.
  const contents = (): EditorContents => ({ html: text ? `<p>${text}</p>` : '<p><br></p>', text: `${text}\n` })
  const type = (typed: string) => {
    text = typed
    conversation.InputInput(contents())
  }
  const editor = {
    getContents: contents,
    setContents: (html: string) => { text = html.replace(/<[^>]*>/g, '') },
    clear: () => { text = '' },
    insertText: (added: string) => type(text + added),
    insertFace: vi.fn(),
    focus: vi.fn(),
    blur: vi.fn(),
    showCaret: vi.fn(),
  }
  // Registering the editor lets the conversation fill it at once: tests read a restored draft
  // straight after attachEditor.
  conversation.onEditorReady(editor)
  // send types first and then presses the button, so the conversation has seen the input before it
  // posts.
  return { type, text: () => text, send: (typed: string) => (type(typed), conversation.postchatbybtn()) }
}

const connect = () => (emit('QamSocketConnect', { fromId: '' }), flushPromises())
/**
 * Delivers a message the way the socket does, complete with its raw row. Without raw, the
 * conversation has to fetch the message itself.
 */
const receive = (message: ChatMessage) => emit('SRdialog', { type: 'dialog', dialogtype: 'normal', dialogid: 2, mid: Number(message.id), raw: message })
/**
 * Shows messages in flight, not those already answered. An empty list therefore proves that
 * nothing is being posted at that moment.
 */
const posted = () => waiting('dialog/postchat').map(({ data }) => String(data.message).replace(/<[^>]*>/g, ''))

async function open(query: Record<string, unknown> = { cid: 2 }) {
  // render returns null because the assertions read the conversation object; only the page's life
  // cycle and query are needed from the mount.
  app = await openTestPage({ setup: () => { conversation = useConversation() }, render: () => null }, query, { path: 'page-dialog/index' })
  await flushPromises()
}

// Started once for all tests, independently of any page, since messages must still go out after
// the page they were written on is closed.
beforeAll(startSending)

beforeEach(() => {
  calls = []
  // This collection belongs to a module and outlives a test. Ids such as 1 and 2 recur in nearly
  // every case, so leftovers could be mistaken for messages of the current one.
  confirmedMessages.clear()
  // The promise executor runs synchronously, so a request is listed in calls as soon as it is
  // made, before any await.
  const ask = (route: string, data: Record<string, unknown> = {}) => new Promise<never>((resolve, reject) =>
    calls.push({ route, data, answer: resolve as (reply: unknown) => void, fail: () => reject(new CallFailed('network')) }))
  // The reset also empties mock.calls, which some tests read to inspect the options of past
  // requests.
  vi.mocked(get).mockReset().mockImplementation(ask)
  vi.mocked(post).mockReset().mockImplementation(ask)
  storage.clear()
  // The tests start signed in as uid 1 with the configuration loaded. Cases about visitors or a
  // late configuration overwrite this before they open the page.
  Object.assign(state, initialState(), { inited: true, userinfo: { ...initialState().userinfo, uid: 1 } })
})

afterEach(async () => {
  app.unmount()
  storage.clear()
  // Signed out, so that no page loads again during the next test.
  state.userinfo = initialState().userinfo
  // Rejects what is still pending and lets the handlers run now, so that no promise of this test
  // settles during the next one. This comes after signing out, when a failed load has no member to
  // load again for.
  calls.forEach(call => call.fail())
  await flushPromises()
  vi.useRealTimers()
})

it('shows the cached messages first, then the server’s in their place, with what has happened meanwhile', async () => {
  cachesetsync('normal_2_1', { lastid: 2, firstid: 1, message: [row(1), row(2)], title: 'Mei', hasRemain: false, postApi: '' })
  await open()
  expect(texts()).toEqual(['1', '2'])
  // Message 92 and the recall of 90 arrive while the first load is pending. The reply holds 90 and
  // 91 and knows of neither event, so both must be applied on top of it: 90 becomes "taken back"
  // and 92 is appended. The cached 1 and 2 disappear, as the reply doesn't connect to them.
  receive(row(92))
  emit('SRcanclechat', { dialogtype: 'normal', dialogid: 2, mid: 90, spct: 'taken back' })
  await answer(newest()[0], reply(row(90), row(91)))
  // A socket may deliver an old message late.
  receive(row(40))
  expect(texts()).toEqual(['taken back', '91', '92'])
  expect(cached()).toMatchObject({ firstid: 90, lastid: 92, message: { length: 3 } })
})

it('shows a chat whatever a card in it holds', async () => {
  // The inner object has the number 1 as its toString, so converting it to a string throws a
  // TypeError. One such card, from a reply or from the socket, must not keep the other rows from
  // being shown.
  const card = (id: number) => ({ ...row(id, '{"type":"contact_exchange_request","value":{"message":{"toString":1}}}'), highmode: 10 })
  await open()
  await answer(newest()[0], reply(card(1), row(2)))
  receive(card(3))
  receive(row(4))
  expect(conversation.shownRows.value.map(({ id }) => id)).toEqual([1, 2, 3, 4])
})

it('loads the older messages again for a member who reads them', async () => {
  await open()
  await answer(newest()[0], reply(row(4), row(5)))
  // Marks the member as reading further up. After the reconnect, 8 and 9 don't connect to the
  // shown 4 and 5, so older pages are fetched first and the list stays as it is. The page with 6
  // and 7 still shares no row with it; the next one, with 4 and 5, does, and everything appears at
  // once with the fresh version of 4.
  conversation.chat.viewHistory = true
  await connect()
  await answer(newest()[0], reply(row(8), row(9)))
  await answer(history()[0], reply(row(6), row(7)))
  expect(texts()).toEqual(['4', '5'])
  await answer(history()[0], reply(row(4, 'taken back'), row(5)))
  expect([texts(), history()]).toEqual([['taken back', '5', '6', '7', '8', '9'], []])
})

it('hides cached cards that may be outdated, and keeps which voices were played', async () => {
  const card = { ...row(1, JSON.stringify({ type: 'operator_invite', status: 'pending' })), highmode: 42 }
  const voice = { ...row(2, 'a.mp3'), highmode: 5 }
  cachesetsync('normal_2_1', { lastid: 2, firstid: 1, message: [card, { ...voice, special: { type: 'normal', value: 2 } }], title: 'Mei', hasRemain: false, postApi: '' })
  // Voice 3 is marked as played although the cached copy doesn't contain it. The mark has to
  // survive until the server delivers the row.
  markPlayed('normal', 2, 3)
  await open()
  // Neither row of the copy is shown before the answer, the voice next to the card included.
  expect(texts()).toEqual([])
  await answer(newest()[0], reply(card, ...[2, 3, 4].map(id => ({ ...voice, id, special: { type: 'normal', value: 0 } }))))
  // The server reports 0 for the voices 2, 3 and 4. Voice 2 keeps the value from the copy, voice 3
  // gets 2 from its mark, and voice 4 stays unplayed. slice(1) skips the card.
  expect(conversation.shownRows.value.slice(1).map(({ special }) => special.value)).toEqual([2, 2, 0])
})

it('doesn\'t show cleared messages again', async () => {
  const older = (...messages: ChatMessage[]) => ({ ...reply(...messages), count: messages.length })
  await open()
  await answer(waiting('dialog')[0], reply(row(4), row(5)))
  // Clears up to message 5, the last one known. The page that is open at that moment is emptied,
  // too.
  await clearConversation('normal', 2)
  expect([texts(), conversation.chat.data.firstid]).toEqual([[], 0])
  await openPage('/page-dialog/index', 'relaunch', { cid: 2 })
  await answer(waiting('dialog')[0], reply(row(7), row(8)))
  void conversation.onScrolltoUpper()
  // The older page reaches back to 5, which was cleared, so only 6 is added. firstid stays 0, as
  // nothing before it may be shown.
  await answer(history()[0], older(row(5), row(6)))
  expect([texts(), conversation.chat.data.firstid]).toEqual([['6', '7', '8'], 0])
})

it('loads again after a failure, and reports nothing as read until then', async () => {
  cachesetsync('normal_2_1', { lastid: 1, firstid: 1, message: [row(1)] })
  await open()
  // The clock is replaced before the failure, since the timer for the next attempt is set while
  // the failure is handled.
  vi.useFakeTimers()
  // The request itself succeeds here, but with a body that isn't a reply. It has to count as a
  // failure like a network error.
  await answer(newest()[0], '<h1>502 Bad Gateway</h1>')
  receive(row(3))
  // Message 3 has arrived, yet no read mark is sent: 2 is still unknown to this page, and marking
  // 3 would report it as read unseen. Once the reload has delivered all three, the single mark for
  // 3 goes out.
  expect([conversation.chat.loadFailed, calls]).toEqual([true, []])
  await vi.advanceTimersByTimeAsync(1000)
  await answer(newest()[0], reply(row(1), row(2), row(3)))
  expect([texts(), conversation.chat.loadFailed, calls]).toMatchObject([['1', '2', '3'], false, [{ route: 'dialog/setreader', data: { lastmid: 3 } }]])
})

it('scrolls the list only for new messages', async () => {
  await open()
  await answer(waiting('dialog')[0], reply(row(1)))
  const list = document.createElement('div')
  const scrollTo = vi.spyOn(list, 'scrollTo')
  conversation.scroller.value = list
  // Loads the same message again, so the member's position in the list must stay untouched.
  void conversation.DialogLoad()
  await answer(waiting('dialog')[0], reply(row(1)))
  expect(scrollTo).not.toHaveBeenCalled()
  void conversation.DialogLoad()
  await answer(waiting('dialog')[0], reply(row(1), row(2)))
  expect(scrollTo).toHaveBeenCalled()
})

it('loads one older page at a time and ignores an outdated reply', async () => {
  await open()
  await answer(waiting('dialog')[0], reply(row(50), row(51)))
  conversation.chat.data.firstid = 50
  const page = (...messages: ChatMessage[]) => ({ ...reply(...messages), count: messages.length })
  const scrollUp = () => {
    // A fresh element has scrollTop 0, which makes onScroll believe that the member has reached
    // the top.
    conversation.scroller.value = document.createElement('div')
    conversation.onScroll()
  }
  scrollUp()
  // The second scroll happens while the first page is pending and must not request it twice.
  scrollUp()
  expect(history()).toHaveLength(1)
  // The page overlaps the list at 50, which appears once in the result. The read mark covers just
  // the added rows, 48 to 49.
  await answer(history()[0], page(row(48), row(49), row(50)))
  expect(texts()).toEqual(['48', '49', '50', '51'])
  expect(waiting('dialog/setreader').at(-1)?.data).toMatchObject({ lastmid: 49, firstmid: 48 })

  scrollUp()
  // The newest messages are loaded while an older page is pending. The reply with 90 replaces the
  // list, so the page with 47 belongs to a list that no longer exists and is dropped. The loading
  // flag must be reset all the same, or no older page could be loaded afterwards.
  void conversation.DialogLoad()
  await answer(waiting('dialog', data => !('getchat' in data))[0], reply(row(90)))
  await answer(history()[0], page(row(47)))
  expect(texts()).toEqual(['90'])
  expect(conversation.chat.loadingHistory).toBe(false)

  scrollUp()
  // An empty page means that the beginning is reached, so the next scroll sends nothing.
  await answer(history()[0], page())
  scrollUp()
  expect(history()).toHaveLength(0)
})

it('sends texts in their order, even before the conversation is loaded, and lets nothing but films wait for a film', async () => {
  let uploaded!: (result: UploadResult) => void
  // The first upload, the film's, stays open until the test calls uploaded; later uploads finish
  // at once.
  vi.mocked(upload).mockReset().mockReturnValueOnce(new Promise(resolve => uploaded = resolve)).mockResolvedValue({ path: 'voice.mp3', url: '' })
  await open()
  conversation.postmedia({ highmode: 2, files: { file: new Blob(), address: 'film' }, medium: { type: 'video' } })
  const editor = attachEditor()
  editor.send('one')
  editor.send('two')
  await flushPromises()
  expect([texts(), statuses(), editor.text()]).toEqual([['film', 'one', 'two'], [0, 0, 0], ''])
  // Answers the loads that are pending now; the filtered array doesn't grow while the loop runs.
  for (const call of newest())
    await answer(call, reply(row(1)))
  // The texts go out one at a time: "two" waits for the answer to "one", which keeps their order
  // on the server.
  expect(posted()).toEqual(['one'])
  await answer(waiting('dialog/postchat')[0], { status: 1, message: row(2, 'one', 1) })
  emit('SRdialog', { type: 'dialog', dialogtype: 'normal', dialogid: 2, mid: 3, raw: row(3, 'reply') })
  // Stored rows come first and unsent ones follow in the order they were written. The peer's reply
  // therefore appears above the film and "two", although it arrived after both were sent.
  expect(texts()).toEqual(['1', 'one', 'reply', 'film', 'two'])
  await answer(waiting('dialog/postchat')[0], { status: 1, message: row(4, 'two', 1) })
  expect([texts(), statuses()]).toEqual([['1', 'one', 'reply', 'two', 'film'], [1, 1, 1, 1, 0]])
  conversation.postmedia({ highmode: 5, files: { file: new Blob(), address: 'voice' }, medium: { type: 'audio' } })
  await flushPromises()
  // The voice overtakes the film, whose upload is still running. The film is posted once its own
  // upload has finished.
  expect(posted()).toEqual(['voice.mp3'])
  await answer(waiting('dialog/postchat')[0], { status: 1, message: row(5, 'voice.mp3', 1) })
  uploaded({ path: 'film.mp4', url: '' })
  await flushPromises()
  expect(posted()).toEqual(['film.mp4'])
})

it('leaves a server the time for a message that it has taken for the last one', async () => {
  vi.useFakeTimers()
  await open()
  await answer(newest()[0], reply(row(1)))
  const editor = attachEditor()
  // The same text three times, answered after 5000, 100 and 0 ms. The ids computed from the times,
  // 5000, 9900 and 10000, still ascend.
  for (const time of [5000, 100, 0]) {
    editor.send('hi')
    await vi.advanceTimersByTimeAsync(time)
    await answer(waiting('dialog/postchat')[0], { status: 1, message: row(10_000 - time, 'hi', 1) })
  }
  // The time allowed is twice what the preceding answer took: 5000 ms gives 10000 for the second
  // post, and 100 ms gives 200 for the third. slice(1) leaves out the first post, which repeats no
  // message.
  expect(vi.mocked(post).mock.calls.slice(1).map(([,, options]) => options?.workingTime)).toEqual([10_000, 200])
})

it('posts nothing again until a lookup has succeeded, and lets later messages wait', async () => {
  await open()
  await answer(newest()[0], reply(row(1)))
  const editor = attachEditor()
  vi.useFakeTimers()
  editor.send('one')
  editor.send('two')
  // The answer is lost, so "one" may have been stored. Posting it again unchecked could duplicate
  // it, and posting "two" first would break the order.
  await answer(waiting('dialog/postchat')[0])
  expect(statuses()).toEqual([1, -1, 0])
  for (let failed = 0; failed < 3; failed++) {
    await vi.advanceTimersByTimeAsync(16_000)
    // First a body that isn't a reply, then two network failures. None of them shows whether "one"
    // was stored, so nothing may be posted.
    await answer(newest()[0], failed ? undefined : '<b>Fatal error</b>')
    expect(posted()).toEqual([])
  }
  const { id } = conversation.shownRows.value[1]!
  conversation.resend(id)
  // Asking twice in a row must lead to one post, not two. The lookup then finds no message behind
  // 1, which permits posting "one", followed by "two".
  conversation.resend(id)
  await flushPromises()
  await answer(newest()[0], reply(row(1)))
  for (const [index, text] of ['one', 'two'].entries()) {
    expect(posted()).toEqual([text])
    await answer(waiting('dialog/postchat')[0], { status: 1, message: row(index + 2, text, 1) })
  }
  expect([texts(), statuses()]).toEqual([['1', 'one', 'two'], [1, 1, 1]])
})

// The columns are the case, the rows the server has stored behind the first message, the texts
// that are posted again, and the status the last row ends with.
it.each([
  ['as it was sent', [row(3, 'a bad word', 1)], [], 1],
  ['with a word masked', [row(3, 'a *** word', 1)], [], 1],
  ['only as the peer’s text', [row(3, 'a bad word')], ['a bad word'], -1],
  ['only as the same text of before', [], ['a bad word'], -1],
  ['rewritten beyond recognition', [row(3, '[removed]', 1)], [], -1],
])('looks up a message without an answer, and finds it %s', async (_, later, again, status) => {
  await open()
  await answer(newest()[0], reply(row(1)))
  const editor = attachEditor()
  editor.send('a bad word')
  editor.send('a bad word')
  await answer(waiting('dialog/postchat')[0], { status: 1, message: row(2, 'a bad word', 1) })
  // The second of two equal texts loses its answer. The first is known as message 2, so the lookup
  // must not accept row 2 as proof for the second.
  await answer(waiting('dialog/postchat')[0])
  await connect()
  // Two loads of the newest messages are pending after the reconnect, and the second serves the
  // lookup. Its rows 50 and 51 don't reach back to 2, so older messages have to be requested
  // before anything is decided.
  await answer(newest()[1], reply(row(50), row(51)))
  await answer(history()[0], reply(row(1), row(2, 'a bad word', 1), ...later))
  // An own message behind 2 keeps the text from being posted again, even when it is rewritten to
  // "[removed]"; that one is not recognised as the same, so the row stays failed. A message of the
  // peer proves nothing, and the text is posted again.
  expect([posted(), statuses().at(-1)]).toEqual([again, status])
  expect(waiting('dialog/notice')).toHaveLength(status === 1 ? 2 : 1)
})

it('relays a message that was stored before the socket was back', async () => {
  const Send = vi.spyOn(qamsocket, 'Send').mockReturnValue()
  state.system = { ...state.system, socket: { ...state.system.socket, type: 'local' } }
  await open()
  await answer(newest()[0], reply())
  conversation.postchat({ message: 'one', highmode: 1 })
  await answer(waiting('dialog/postchat')[0], { status: 1, message: row(2, 'one', 1), socketdata: { content: {}, to: 'peer' } })
  // The server has stored the message, but the peer can't be told yet. The relay waits for the
  // connection, and the second connect must not repeat it.
  expect(Send).not.toHaveBeenCalled()
  await connect()
  await connect()
  expect(Send).toHaveBeenCalledOnce()
})

it('gives up a message that never arrives, and sends it behind the others on request', async () => {
  await open()
  await answer(newest()[0], reply(row(1)))
  const editor = attachEditor()
  vi.useFakeTimers()
  editor.send('one')
  editor.send('two')
  // Five rounds of a lost answer and a lookup that doesn't find the message. After the fifth,
  // "one" is given up with status -1, and "two" no longer waits for it.
  for (let attempt = 0; attempt < 5; attempt++) {
    await answer(waiting('dialog/postchat')[0])
    await vi.advanceTimersByTimeAsync(16_000)
    await answer(newest()[0], reply(row(1)))
  }
  expect([posted(), statuses()]).toEqual([['two'], [1, -1, 0]])
  conversation.resend(conversation.shownRows.value[1]!.id)
  await answer(waiting('dialog/postchat')[0], { status: 1, message: row(2, 'two', 1) })
  // Sent again on request, "one" takes its place at the end, behind "two".
  expect([texts(), posted()]).toEqual([['1', 'two', 'one'], ['one']])
})

it.each([false, true])('doesn\'t take an earlier text that the copy lacks for one written behind the copy (online: %s)', async (isOnline) => {
  cachesetsync('normal_2_1', { lastid: 1, firstid: 1, message: [row(1)] })
  state.networkState = isOnline
  await open()
  // The load fails, so the page knows nothing beyond its copy, which ends at 1. The server already
  // holds an own "yes" as message 2.
  await answer(newest()[0])
  attachEditor().send('yes')
  await flushPromises()
  await answer(newest()[0])
  // Nothing may be posted before a load has shown where the stored messages end. A later lookup
  // starting from 1 would take the old "yes" for the new one, and the new text would be lost.
  expect([posted(), statuses()]).toEqual([[], [1, isOnline ? -1 : 0]])
  state.networkState = true
  // The second round follows a lost answer: the lookup sees message 2 again and must still post,
  // as 2 was there before the text was first sent.
  for (let attempt = 0; attempt < 2; attempt++) {
    await connect()
    for (const call of newest())
      await answer(call, reply(row(1), row(2, 'yes', 1)))
    expect([posted(), texts()]).toEqual([['yes'], ['1', 'yes', 'yes']])
    await answer(waiting('dialog/postchat')[0])
  }
})

it('shows what the member has sent from another page, also if something else has arrived since', async () => {
  await open()
  const covered = conversation
  const stored = [row(1), row(2, 'red packet', 1), row(3, 'thanks'), row(4, 'deleted meanwhile')]
  await answer(newest()[0], reply(row(1)))
  await openPage('/page-dialog/index', 'push', { cid: 3 })
  // Messages 3 and 4 reach the covered page, while 2, sent from elsewhere, doesn't.
  stored.slice(2).forEach(receive)
  await goBack()
  emit('ChatMessageCancelled', { key: covered.chat.key, id: 4 })
  const [request] = waiting('dialog/redialog')
  // The fake server returns what lies behind the requested lastmid. The page has to ask from 1,
  // the last message up to which it knows them all; asking from 4 would miss the red packet.
  // Message 4 was deleted before this reply and must not come back with it.
  await answer(request, { type: 'success', message: { lastmid: 4, messages: stored.filter(({ id }) => Number(id) > Number(request?.data.lastmid)) } })
  conversation = covered
  expect(texts()).toEqual(['1', 'red packet', 'thanks'])
})

it('tells a member who comes back that the chat could not be loaded, but not on the page above it', async () => {
  await open()
  const { chat } = conversation
  await answer(newest()[0], reply(row(1)))
  await openPage('/page-dialog/index', 'push', { cid: 3 })
  // Takes the latest load for chat 2 and reads its quiet option, which decides whether a failure
  // is reported to the member.
  const isQuiet = () => vi.mocked(get).mock.calls.findLast(([route, data]) => route === 'dialog' && data?.cid === 2)?.[2]?.quiet
  emit('SRredialog', { type: 'redialog' })
  const whileCovered = isQuiet()
  // Makes the page count as outdated, so that coming back starts a load.
  chat.isCurrent = false
  await goBack()
  expect([whileCovered, isQuiet()]).toEqual([true, false])
})

it('closes when the member signs out, and stores nothing afterwards', async () => {
  await open()
  await answer(waiting('dialog')[0], reply(row(1)))
  // Leaves a draft behind that closing the page might otherwise write to storage after the
  // sign-out.
  attachEditor().type('secret')
  const back = vi.spyOn(core, 'back').mockResolvedValue(true)
  storage.clear()
  state.userinfo = { ...state.userinfo, uid: 0 }
  // A late message for the closed session must neither recreate the cached chat nor trigger a
  // second way back.
  emit('SRdialog', { type: 'dialog', dialogtype: 'normal', dialogid: 2, mid: 2, raw: row(2) })
  expect(back).toHaveBeenCalledTimes(1)
  await openPage('/page-dialog/index', 'relaunch', { cid: 3 })
  expect(storage.keys().filter(key => /MessageTemp|normal/.test(key))).toEqual([])
})

it('asks visitors to sign in, and keeps what they wanted to send', async () => {
  const ask = vi.fn()
  const unregister = registerLoginConfirmModal(ask)
  state.userinfo = initialState().userinfo
  await open()
  await answer(newest()[0], { type: 'error', message: '请先登录', redirect: 'login' })
  expect([ask.mock.calls.length, conversation.chat.loadFailed]).toEqual([1, true])
  const editor = attachEditor()
  editor.send('hello')
  // The refused text stays in the editor, so nothing is lost while the visitor signs in. The page
  // opened afterwards restores it for uid 1.
  expect([ask.mock.calls.length, editor.text()]).toEqual([2, 'hello'])
  unregister()

  state.userinfo = { ...state.userinfo, uid: 1 }
  await openPage('/page-dialog/index', 'relaunch', { cid: 2 })
  expect(attachEditor().text()).toBe('hello')
})

it('keeps what a member writes before the configuration is there, but not once it is sent', async () => {
  // Without the configuration it is unknown who is writing, so the draft can't be stored under a
  // member's key yet.
  Object.assign(state, { inited: false, userinfo: initialState().userinfo })
  await open()
  attachEditor().type('hello')
  await openPage('/page-dialog/index', 'relaunch', { cid: 2 })
  const editor = attachEditor()
  editor.type('hello')
  vi.useFakeTimers()
  // The state has to be complete before the event, as its handlers read the member from it. Within
  // a second the draft must then be stored under the key of uid 1.
  Object.assign(state, { inited: true, userinfo: { ...initialState().userinfo, uid: 1 } })
  emit('CoreInited', state)
  vi.advanceTimersByTime(1000)
  vi.useRealTimers()
  expect(cachereadsync('MessageTempnormal2_1')).toBe('<p>hello</p>')

  editor.send('hello')
  await openPage('/page-dialog/index', 'relaunch', { cid: 2 })
  expect(attachEditor().text()).toBe('')
})

it('marks only visible messages as read', async () => {
  const readMarks = () => waiting('dialog/setreader').map(({ data }) => data.lastmid)
  await open()
  await answer(waiting('dialog')[0], reply(row(1)))
  // With the member reading further up, message 2 arrives out of view, and the mark stays at 1
  // until GotoLastmsg brings it into view.
  conversation.chat.viewHistory = true
  emit('SRdialog', { type: 'dialog', dialogtype: 'normal', dialogid: 2, mid: 2, raw: row(2) })
  expect(readMarks()).toEqual([1])
  void conversation.GotoLastmsg(true)
  expect(readMarks()).toEqual([1, 2])
})

it('disables the composer when the daily limit is reached', async () => {
  await open({ cid: 2, type: 'group' })
  await answer(waiting('dialog')[0], reply())
  conversation.postchat({ message: 'a.jpg', highmode: 4 })
  conversation.postchat({ message: 'b.jpg', highmode: 4 })
  await answer(waiting('dialog/postchat')[0], { type: 'error', message: '发言次数已达上限' })
  // The second picture is not posted either: the limit concerns the whole chat, so waiting
  // messages fail along with the refused one.
  expect(posted()).toEqual([])
  expect([statuses(), conversation.chat.data.canpost, conversation.chat.data.cantpostText]).toEqual([[-1, -1], false, '发言次数已达上限'])
})

it('shows later messages below a refused one, until it is sent again', async () => {
  await open()
  await answer(waiting('dialog')[0], reply(row(1)))
  conversation.postchat({ message: 'no', highmode: 1 })
  await answer(waiting('dialog/postchat')[0], { type: 'error', message: '内容违规' })
  conversation.postchat({ message: 'yes', highmode: 1 })
  await answer(waiting('dialog/postchat')[0], { status: 1, message: row(2, 'yes', 1) })
  emit('SRdialog', { type: 'dialog', dialogtype: 'normal', dialogid: 2, mid: 3, raw: row(3, 'reply') })
  // The refused message keeps its place between the messages around it. Sending it again moves it
  // to the end, since it would be stored last.
  expect(texts()).toEqual(['1', 'no', 'yes', 'reply'])
  conversation.resend(conversation.shownRows.value[1]!.id)
  await flushPromises()
  expect(texts()).toEqual(['1', 'yes', 'reply', 'no'])
})

it('shows a picture as failed whose upload ends just as the daily limit is reached, and uploads it only once', async () => {
  const uploads: ((path: string) => Promise<unknown>)[] = []
  vi.mocked(upload).mockReset().mockImplementation(() => new Promise<UploadResult>(resolve => uploads.push(path => (resolve({ path, url: path }), flushPromises()))))
  await open()
  await answer(newest()[0], reply())
  for (const address of ['a', 'b', 'c'])
    conversation.postmedia({ highmode: 4, files: { file: new Blob(), address }, medium: { type: 'image' } })
  await flushPromises()
  await uploads[0]!('a.jpg')
  await answer(waiting('dialog/postchat')[0], { type: 'error', message: '发言次数已达上限' })
  // The upload of "b" ends after the limit was reported. Its row must turn to failed, too, instead
  // of waiting or being posted.
  await uploads[1]!('b.jpg')
  expect([statuses(), posted()]).toEqual([[-1, -1, -1], []])
  const [, second, third] = conversation.shownRows.value
  conversation.resend(second!.id)
  conversation.resend(third!.id)
  await uploads[2]!('c.jpg')
  await answer(waiting('dialog/postchat')[0], { status: 1, message: row(1, 'b.jpg', 1) })
  // Resending "b" uses the file uploaded before, and "c" goes on with its running upload. That
  // leaves three uploads in all, with "b" stored and "c" in flight.
  expect([posted(), statuses(), uploads.length]).toEqual([['c.jpg'], [-1, 1, 0], 3])
})

it('lets a refused upload concern the chat in which the member has sent the picture last, but no page after a restart', async () => {
  vi.mocked(upload).mockReset().mockRejectedValue(new CallFailed('upload'))
  await open()
  conversation.postmedia({ highmode: 4, files: { file: new Blob(), address: 'a' }, medium: { type: 'image' } })
  await flushPromises()
  const first = topPage()?.id
  await openPage('/page-dialog/index', 'relaunch', { cid: 2 })
  conversation.resend(conversation.shownRows.value[0]!.id)
  await flushPromises()
  // Imitates a restart: the file is no longer in memory and has to come from keptFile. The upload
  // then gets page 0 rather than the page on which it was resent.
  localFiles.clear()
  vi.mocked(keptFile).mockResolvedValueOnce({ file: new Blob(), name: '', createdAt: 0 })
  conversation.resend(conversation.shownRows.value[0]!.id)
  await flushPromises()
  expect(vi.mocked(upload).mock.calls.map(([, options]) => options?.page)).toEqual([first, topPage()?.id, 0])
})

it('updates the cache when a message is sent after its page was closed', async () => {
  await open()
  await answer(waiting('dialog')[0], reply(row(1)))
  attachEditor().send('late')
  await flushPromises()
  await openPage('/page-dialog/index', 'relaunch', { cid: 3 })
  await answer(waiting('dialog/postchat')[0], { status: 1, message: row(2, 'late', 1) })
  // Chat 3 is open when the answer arrives, so the copy of chat 2 has to be updated without its
  // page.
  expect(cached()?.message.map(({ id }) => id)).toEqual([1, 2])
})

it('sends pictures in their order, retries automatically after network errors, and a refused one only on request', async () => {
  const uploads: { done: (path: string) => Promise<unknown>, fail: (reason: 'network' | 'upload') => Promise<unknown> }[] = []
  vi.mocked(upload).mockReset().mockImplementation(() => new Promise<UploadResult>((resolve, reject) => uploads.push({
    done: path => (resolve({ path, url: path }), flushPromises()),
    fail: (reason: 'network' | 'upload') => (reject(new CallFailed(reason)), flushPromises()),
  })))
  await open()
  await answer(waiting('dialog')[0], reply(row(1)))
  for (const address of ['a', 'b', 'c', 'd'])
    conversation.postmedia({ highmode: 4, files: { file: new Blob(), address }, medium: { type: 'image' } })
  await flushPromises()
  // A text doesn't wait for uploads, so it is stored above the four pictures.
  attachEditor().send('meanwhile')
  await flushPromises()
  await answer(waiting('dialog/postchat')[0], { status: 1, message: row(2, 'meanwhile', 1) })

  await uploads[2]!.done('c.jpg')
  // "c" has finished uploading but stays behind "a" and "b". Once "b" is refused, it no longer
  // holds up the others, and "a" is followed directly by "c".
  expect([texts(), posted()]).toEqual([['1', 'meanwhile', 'a', 'b', 'c', 'd'], []])
  await uploads[1]!.fail('upload')
  await uploads[0]!.done('a.jpg')
  expect(posted()).toEqual(['a.jpg'])
  await answer(waiting('dialog/postchat')[0], { status: 1, message: row(3, 'a.jpg', 1) })
  expect(posted()).toEqual(['c.jpg'])
  await answer(waiting('dialog/postchat')[0], { status: 1, message: row(4, 'c.jpg', 1) })
  await uploads[3]!.done('d.jpg')
  await answer(waiting('dialog/postchat')[0], { status: 1, message: row(5, 'd.jpg', 1) })

  const failed = conversation.shownRows.value.find(({ status }) => status === -1)!
  expect(failed.message).toBe('b')
  conversation.resend(failed.id)
  await flushPromises()
  // The first four uploads have the indexes 0 to 3, the resent "b" is 4. Its network failure is
  // retried by the reconnect alone, as upload 5, whereas the refusal had needed a resend.
  await uploads[4]!.fail('network')
  await connect()
  await uploads[5]!.done('b.jpg')
  await answer(waiting('dialog/postchat')[0], { status: 1, message: row(6, 'b.jpg', 1) })
  expect([texts(), statuses()]).toEqual([['1', 'meanwhile', 'a.jpg', 'c.jpg', 'd.jpg', 'b.jpg'], [1, 1, 1, 1, 1, 1]])
})

it('shows a message again when its recall fails', async () => {
  await open()
  await answer(waiting('dialog')[0], reply(row(1), row(2, 'wrong', 1), row(3)))
  // With "self" the row turns into a recall notice; without a mode it vanishes. Both happen before
  // the server answers, so a failure has to restore the original row.
  const cancel = (mode?: 'self') => void cancelMessage(conversation, conversation.findMessage(2)!, mode)
  cancel('self')
  expect(texts()).toEqual(['1', '你撤回了一条消息', '3'])
  await answer(waiting('dialog/cancelchat')[0])
  expect(conversation.findMessage(2)).toMatchObject({ message: 'wrong', highmode: 1 })
  cancel()
  expect(texts()).toEqual(['1', '3'])
  await answer(waiting('dialog/cancelchat')[0], { type: 'error', message: 'no' })
  expect(texts()).toEqual(['1', 'wrong', '3'])
  cancel('self')
  // The server no longer finds the message, which is what the recall was meant to achieve. The
  // notice stays, and its special value keeps the old text.
  await answer(waiting('dialog/cancelchat')[0], { type: 'error', message: '找不到该消息' })
  expect(conversation.findMessage(2)?.special).toEqual({ type: 'revoked', value: 'wrong' })
})

it('offers the text of a message for editing when its recall has succeeded without an answer', async () => {
  await open()
  await answer(waiting('dialog')[0], reply(row(1), row(2, 'wrong', 1)))
  void cancelMessage(conversation, conversation.findMessage(2)!, 'self')
  await answer(waiting('dialog/cancelchat')[0])
  // The recall's answer was lost, so the messages are loaded again, and the reply shows that it
  // succeeded. The server's row lacks the old text; the member's own notice with "wrong" must win.
  await answer(waiting('dialog').at(-1), reply(row(1), { ...row(2, 'Mei recalled a message', 1), highmode: 8, special: { type: 'revoked_by_admin', value: '' } }))
  expect(conversation.findMessage(2)).toMatchObject({ message: '你撤回了一条消息', special: { type: 'revoked', value: 'wrong' } })
})

it('takes over unsent messages and the mark of a cleared chat from the copies of earlier versions', async () => {
  const unsent = { route: 'message', body: { message: 'late' }, after: 2 }
  // One entry holds everything: stored rows, a waiting message with its request, the mark that 1
  // was cleared, and a special route for posting.
  cachesetsync('normal_2_1', { lastid: 2, cleared: 1, message: [row(2), { ...row(0, 'late', 1), id: 'temp5', status: 0, unsent }], postApi: { message: 'own/post' } })
  splitOlderCaches()
  await flushPromises()
  // No page is open yet, so this load is the lookup for the waiting message. Nothing follows
  // message 2, hence it is posted, on the route taken from the copy.
  await answer(newest()[0], reply(row(1), row(2)))
  await answer(waiting('own/post')[0], { status: 1, message: row(3, 'late', 1) })
  await open()
  await answer(newest()[0], reply(row(1), row(2), row(3, 'late', 1)))
  expect(texts()).toEqual(['2', 'late'])
})

it.each(['before', 'after'])('deletes a message on the server, too, when it is deleted just %s its reply arrives', async (moment) => {
  await open()
  await answer(waiting('dialog')[0], reply(row(1)))
  attachEditor().send('oops')
  await flushPromises()
  // Taken before the answer in both cases. In the case "after", cancelMessage thus gets a row that
  // was replaced meanwhile and still has to find the stored id 2. In the case "before", the
  // request must wait until that id is known.
  const message = conversation.shownRows.value.at(-1)!
  const stored = () => answer(waiting('dialog/postchat')[0], { status: 1, message: row(2, 'oops', 1) })
  if (moment === 'after')
    await stored()
  void cancelMessage(conversation, message)
  if (moment === 'before')
    await stored()
  expect([texts(), waiting('dialog/cancelchat')]).toMatchObject([['1'], [{ data: { mid: 2 } }]])
})

it('keeps the text in the editor when a picture is sent', async () => {
  await open()
  await answer(newest()[0], reply())
  const editor = attachEditor()
  editor.type('half a sen')
  conversation.chat.postdata.quote = 'Mei：hm'
  conversation.postchat({ message: 'a.jpg', highmode: 4 })
  await flushPromises()
  // The picture must not carry the quote, which belongs to the half-written text and stays with
  // it.
  expect(waiting('dialog/postchat')[0]?.data).toMatchObject({ message: 'a.jpg', quote: '', vid: 0 })
  expect([editor.text(), conversation.chat.postdata]).toMatchObject(['half a sen', { message: '<p>half a sen</p>', quote: 'Mei：hm' }])
})

it('keeps the draft with its quote, also after the app has reloaded its configuration', async () => {
  await open()
  attachEditor().type('later')
  await openPage('/page-dialog/index', 'relaunch', { cid: 2 })
  expect(attachEditor().text()).toBe('later')
  // The text and the quote are stored under separate keys, so the count rises to two with a quote.
  // A draft of nothing but a space removes both.
  expect(storage.keys().filter(isKeptOnReload)).toHaveLength(1)
  Object.assign(conversation.chat.postdata, { quote: 'Mei：hm', quotemid: 5 })
  await openPage('/page-dialog/index', 'relaunch', { cid: 2 })
  expect(conversation.chat.postdata).toMatchObject({ quote: 'Mei：hm', quotemid: 5 })
  expect(storage.keys().filter(isKeptOnReload)).toHaveLength(2)
  attachEditor().type(' ')
  await openPage('/page-dialog/index', 'relaunch', { cid: 2 })
  expect(storage.keys().filter(isKeptOnReload)).toEqual([])
  await goBack()
})

it('quotes no message that its writer has recalled, neither in an open chat nor from a draft', async () => {
  const quote = { quote: 'Mei：secret', quotemid: 5 }
  cachesetsync('MessageTempnormal2_1', '<p>half a sen</p>')
  cachesetsync('MessageTempquote_normal2_1', quote)
  await open()
  // Message 5, quoted in the draft, comes back as recalled. The quote is dropped, while the text
  // written under it is kept.
  await answer(newest()[0], reply({ ...row(5), highmode: 8, special: { type: 'revoked_by_admin', value: '' } }, row(6)))
  expect(conversation.chat.postdata).toMatchObject({ message: '<p>half a sen</p>', quote: '' })

  Object.assign(conversation.chat.postdata, { ...quote, quotemid: 6 })
  emit('SRcanclechat', { dialogtype: 'normal', dialogid: 2, mid: 6, spct: 'taken back' })
  await flushPromises()
  expect(conversation.chat.postdata).toMatchObject({ message: '<p>half a sen</p>', quote: '' })
})

it('writes none of the waiting messages again when another one is sent', async () => {
  await open()
  await answer(newest()[0], reply(row(1)))
  const editor = attachEditor()
  for (const text of ['a', 'b', 'c', 'c'])
    editor.send(text)
  await flushPromises()
  const update = vi.spyOn(storage, 'update')
  await answer(waiting('dialog/postchat')[0], { status: 1, message: row(2, '<p>a</p>', 1) })
  // the sent one and the next
  expect(new Set(update.mock.calls.map(([key]) => key)).size).toBe(2)
  update.mockRestore()

  // A lost answer is still looked up behind the message that was stored last.
  await answer(waiting('dialog/postchat')[0], { status: 1, message: row(3, '<p>b</p>', 1) })
  await answer(waiting('dialog/postchat')[0], { status: 1, message: row(4, '<p>c</p>', 1) })
  // The remaining "c" equals message 4, which was stored just before. Its lookup has to start
  // behind 4, or that row would be taken for it.
  expect(outbox.value).toMatchObject([{ after: 4, tried: true }])
})

it('leaves alone a draft that another tab has written', async () => {
  await open()
  // Nothing was typed on the open page, so leaving it must not overwrite the stored draft with its
  // own empty one.
  cachesetsync('MessageTempnormal2_1', '<p>elsewhere</p>')
  await openPage('/page-dialog/index', 'relaunch', { cid: 2 })
  expect(attachEditor().text()).toBe('elsewhere')
})

it('sends the typing event once, and sends the text after an empty line when the setting is on', async () => {
  const Send = vi.spyOn(qamsocket, 'Send').mockReturnValue()
  state.userset = { ...state.userset, post_center: 1 }
  await open()
  await answer(waiting('dialog')[0], { ...reply(), member: { usersign: 'peer' } })
  const editor = attachEditor()
  editor.type('h')
  // Reported as "hi\n\n" because of the editor's final line break, this is one break and not yet
  // an empty line. The next input, with two breaks, is sent.
  editor.type('hi\n')
  expect(Send).toHaveBeenCalledTimes(1)
  expect(Send.mock.calls[0]?.[0]).toMatchObject({ Method: 'Message/SendToUsers', data: { userIds: ['peer'] } })
  expect(texts()).toEqual([])
  editor.type('hi\n\n')
  expect([texts(), editor.text()]).toEqual([['hi\n\n'], ''])
  for (const typed of ['abcd', 'ab\ncd', 'ab\n\ncd'])
    editor.type(typed)
  // An empty line in the middle sends as well, and the message reads "abcd", without the breaks
  // that triggered it.
  expect(texts().at(-1)).toBe('abcd')
})

it('puts an article link back into the editor when the reply is lost, and shares it only once', async () => {
  await open()
  await answer(waiting('dialog')[0], reply(row(1)))
  const editor = attachEditor()
  const link = 'https://mp.weixin.qq.com/s/abc'
  editor.send(link)
  expect([texts(), editor.text()]).toEqual([['1'], ''])
  // Before the link is shared, the newest messages are loaded to learn where the chat ends, here
  // at 1. That allows checking later whether a lost share succeeded.
  await answer(waiting('dialog')[0], reply(row(1)))
  await answer(waiting('dialog/sharewxarticle')[0])
  expect([editor.text(), conversation.chat.postdata.message]).toEqual([link, `<p>${link}</p>`])

  conversation.postchatbybtn()
  // The second attempt loads first and finds 99, an own message behind 1, so the link was shared
  // already. It isn't shared again; message 99 is fetched instead. 98 comes from the peer and
  // doesn't count.
  await answer(waiting('dialog')[0], reply(row(1), row(98), row(99, 'card', 1)))
  expect([waiting('dialog/sharewxarticle'), waiting('dialog/getnewchat')]).toMatchObject([[], [{ data: { mid: 99 } }]])
})

it('puts an article link that was not sent into the draft of a chat that was left, or before what is written there now', async () => {
  const link = 'https://mp.weixin.qq.com/s/abc'
  // Answers the pending loads first, because the share request is sent only after one of them.
  const refuse = async () => {
    for (const call of waiting('dialog'))
      await answer(call, reply(row(1)))
    await answer(waiting('dialog/sharewxarticle')[0], { type: 'error', message: 'no' })
  }
  await open({ cid: 5 })
  attachEditor().send(link)
  await openPage('/page-dialog/index', 'relaunch', { cid: 6 })
  attachEditor().type('other')
  await refuse()
  // The link belongs to chat 5, which was left, so the text in chat 6 stays as it is and the link
  // waits in the draft of chat 5.
  expect(conversation.chat.postdata.message).toBe('<p>other</p>')

  await openPage('/page-dialog/index', 'relaunch', { cid: 5 })
  const editor = attachEditor()
  expect(editor.text()).toBe(link)
  editor.send(link)
  await openPage('/page-dialog/index', 'relaunch', { cid: 5 })
  attachEditor().type('since')
  await refuse()
  // Text written since is kept, and the returned link is put in front of it.
  expect(conversation.chat.postdata.message).toBe(`<p>${link}</p><p>since</p>`)
})

it('mentions the selected members whose names are still in the text, whatever else follows an "@"', async () => {
  await open({ cid: 9, type: 'group' })
  await answer(waiting('dialog')[0], reply(row(1, 'hi', 3)))
  const editor = attachEditor()
  editor.type('1@M3.com')
  // The names overlap on purpose: one contains "@", two members share a name, "Al" begins "Alan",
  // and uid 6 is selected twice but inserted once.
  for (const [uid, nickname] of [[4, 'Li@home'], [5, 'Li'], [6, 'Li'], [6, 'Li'], [7, 'Al'], [8, 'Alan']] as const)
    conversation.doAtUser({ uid, nickname })
  expect(editor.text()).toBe('1@M3.com @Li@home  @Li  @Li  @Al  @Alan ')
  editor.type(editor.text().replace('@Al ', ''))
  await openPage('/page-dialog/index', 'relaunch', { cid: 9, type: 'group' })
  await answer(newest()[0], reply())
  const reopened = attachEditor()
  conversation.postchatbybtn()
  await flushPromises()
  expect(waiting('dialog/postchat')[0]?.data.at).toBe('4,5,6,8')

  conversation.doAtUser({ uid: 4, nickname: 'Li@home' })
  // The inserted mention has lost its final space, as after a backspace. That deletes the whole
  // mention, not just one character.
  reopened.type('@Li@home')
  expect(reopened.text()).toBe('')
})

it('applies socket events of its own conversation only', async () => {
  await open()
  await answer(waiting('dialog')[0], reply(row(1, 'a', 1), row(2, 'b', 1), row(3, 'c')))
  const here = { dialogtype: 'normal', dialogid: 2 }
  // Read up to 2 covers 1 as well. The same chat id with the type "group" is a different
  // conversation, so 3 stays unread.
  emit('SRsetread', { dialogtype: 'normal', chatid: 2, mid: 2 })
  emit('SRsetread', { dialogtype: 'group', chatid: 2, mid: 3 })
  emit('SRcanclechat', { ...here, mid: 3, spct: 'Mei took it back' })
  emit('SRcanclechat', { ...here, dialogid: 7, mid: 1, spct: 'no' })
  const [first, second, third] = conversation.chat.data.messages
  expect([first?.isread, second?.isread, third?.isread, first?.message]).toEqual([1, 1, 0, 'a'])
  expect(third).toMatchObject({ highmode: 8, message: 'Mei took it back', special: { type: 'revoked_by_admin' } })

  // Comes without the raw row, so the message has to be requested before it can be shown.
  emit('SRdialog', { type: 'dialog', ...here, mid: 4 })
  await answer(waiting('dialog/getnewchat')[0], { type: 'success', message: row(4, 'd') })
  expect(texts()).toEqual(['a', 'b', 'Mei took it back', 'd'])
})
