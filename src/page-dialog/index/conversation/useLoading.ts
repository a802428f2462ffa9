import { core } from '@/core'
import { type ChatMessage, kinds } from '@/core/chat'
import { isRecord } from '@/core/records'
import { emit, useEvent } from '@/platform/events'
import { onShow, onUnload } from '@/platform/pages'
import { isCutOff } from '@/utils/connection'
import { mayBeOutdated, readCard } from './cards'
import { besidePage } from './loadedRows'
import { temporaryId, withInterrupted } from './outbox'
import { emitDialogPostPreview } from './previews'
import { emptyReply } from './record'
import { newestId, receiveMessages, storedId } from './rows'
import type { ConversationRecord, DialogReply, PostApi } from './types'
import type { useConversationCache } from './useConversationCache'
import type { useReadReceipts } from './useReadReceipts'

interface Needs extends
  Pick<ReturnType<typeof useConversationCache>, 'DialogCache' | 'readCache'>,
  Pick<ReturnType<typeof useReadReceipts>, 'doSetReader' | 'countReader'> {
  GotoLastmsg: (force?: boolean) => unknown
  fillScreen: () => unknown
  locateTargetRedpacket: () => unknown
}

const retryPause = 2000

interface HistoryPage {
  /** 0: nothing older */
  count: number
  firstid: number
  lastid: number
  messages: ChatMessage[]
}

interface Arrivals {
  lastmid: number
  messages: ChatMessage[]
}

/** Brings the conversation's messages: those of last time at once, then the server's, older ones on demand. */
export function useLoading(chat: ConversationRecord, needs: Needs) {
  const { DialogCache, readCache, GotoLastmsg, fillScreen, locateTargetRedpacket, doSetReader, countReader } = needs
  let closed = false
  let latestLoad = 0
  let olderPage: Promise<void> | undefined
  const params = () => ({ cid: chat.chatid, dialogtype: chat.type })

  function showCached() {
    const cache = readCache()
    if (!cache?.message)
      return
    if (cache.postApi && typeof cache.postApi === 'object')
      Object.assign(chat.postApi, cache.postApi)
    chat.data.title = cache.title || chat.data.title
    if (cache.message.some(mayBeOutdated))
      return
    chat.data.messages = withInterrupted(cache.message)
    chat.data.lastid = Number(cache.lastid) || 0
    chat.data.firstid = Number(cache.firstid) || 0
    chat.chatHasRemain = !!cache.hasRemain
  }

  function initData() {
    showCached()
    void DialogLoad()
  }

  /** Asks for the conversation and its newest messages; what is shown stays until they are here. */
  async function DialogLoad() {
    const load = ++latestLoad
    chat.loadFailed = false
    // The page says itself that nothing came, or that nothing can come.
    const quiet = !chat.data.messages.length || isCutOff()
    const reply = await core.get<DialogReply>('dialog', { ...params(), lastid: 0 }, { quiet }).catch(() => undefined)
    if (closed || load !== latestLoad)
      return
    // The error page of a proxy is no conversation either.
    if (isRecord(reply) && !core.isServerReply(reply))
      return take(reply)
    // Who isn't let in is led back; there is nothing to try again.
    const isLedBack = core.isServerReply(reply) && (reply.redirect === '' || reply.redirect === 'back')
    chat.loadFailed = !chat.data.messages.length && !isLedBack
    core.report(reply, true)
  }

  function take(reply: DialogReply) {
    const page = { ...emptyReply(), ...reply, messages: (reply.messages ?? []).map(readCard) }
    page.lastid = Math.max(Number(page.lastid) || 0, newestId(page.messages))
    const { lastid } = chat.data
    const { messages, firstid } = besidePage(chat.data, page)
    const rows = receiveMessages(messages, page.messages, core.userinfo.uid)
    Object.assign(chat.postApi, reply.postApi as Partial<PostApi> | undefined)
    chat.data = { ...page, messages: rows, firstid, lastid: Math.max(page.lastid, newestId(rows)) }

    // The phone's copy may be older than the peer's reading.
    const read = page.messages.findLast(row => row.uid === core.userinfo.uid && row.isread)
    if (read && chat.type === 'normal')
      countReader(read.id)

    const isFirst = !chat.inited
    chat.inited = true
    if (isFirst) {
      emit('DialogLaunch', { type: chat.type, cid: chat.chatid })
      safeRemind(page.safeRemind)
    }
    DialogCache()
    if (chat.data.lastid > lastid)
      void GotoLastmsg()
    void fillScreen()
    if (isFirst)
      void locateTargetRedpacket()
    doSetReader(page.lastid, page.firstid)
  }

  /** A warning of the server that only this phone keeps, once in a conversation. */
  function safeRemind(text = '') {
    if (!text || chat.chatHasRemain)
      return
    chat.chatHasRemain = true
    const message = `<i class="cuIcon-warnfill text-orange margin-right-xs"></i>${text}`
    const notice = { id: temporaryId(), uid: 0, highmode: kinds.system, status: 1, message, special: { type: 'notice', value: '' }, addtime: Math.floor(Date.now() / 1000) }
    chat.data.messages = [...chat.data.messages, notice as ChatMessage]
  }

  /** The page above the ones that are shown; whoever asks meanwhile waits for the same one. */
  function onScrolltoUpper(): Promise<void> {
    olderPage ??= loadOlderPage().finally(() => { olderPage = undefined })
    return olderPage
  }

  async function loadOlderPage() {
    const { firstid } = chat.data
    if (!firstid || closed)
      return
    chat.loadingHistory = true
    try {
      const page = await core.get<HistoryPage>('dialog', { ...params(), getchat: 'yes', firstid })
      // Another load may have begun a list of its own.
      if (closed || chat.data.firstid !== firstid || 'message' in page)
        return
      chat.data.firstid = Number(page.count) ? Number(page.firstid) || 0 : 0
      if (!page.messages?.length)
        return
      chat.data.messages = receiveMessages(chat.data.messages, page.messages.map(readCard), core.userinfo.uid)
      doSetReader(page.lastid, page.firstid)
      void fillScreen()
    }
    catch {
      // The member has been told; scrolling on asks again, but not at every pixel.
      await new Promise(resolve => setTimeout(resolve, retryPause))
    }
    finally {
      chat.loadingHistory = false
    }
  }

  /** What was said while the page was covered or the phone offline. */
  async function catchUp() {
    const { lastid } = chat.data
    const reply = await core.get('dialog/redialog', { ...params(), lastmid: lastid }, { quiet: true }).catch(() => undefined)
    if (closed || !core.isServerReply(reply))
      return
    if (core.isSuccess(reply))
      addArrivals(reply.message as Arrivals, lastid)
    if (reply.redirect)
      core.toast(typeof reply.message === 'string' ? reply.message : '', reply.redirect, reply.type)
  }

  function addArrivals({ lastmid, messages }: Arrivals, lastid: number) {
    const last = messages?.at(-1)
    if (!last)
      return
    addMessages(messages)
    doSetReader(Number(lastmid), lastid)
    emitDialogPostPreview(chat, last)
  }

  /** Takes in new messages, from wherever they come. */
  function addMessages(messages: ChatMessage[]) {
    if (closed)
      return
    chat.data.messages = receiveMessages(chat.data.messages, messages.map(readCard), core.userinfo.uid)
    chat.data.lastid = Math.max(chat.data.lastid, ...messages.map(storedId))
    void GotoLastmsg()
    DialogCache()
  }

  onShow(() => {
    if (chat.inited)
      void catchUp()
  })
  useEvent('QamSocketConnect', () => {
    if (latestLoad)
      void DialogLoad()
  })
  onUnload(() => { closed = true })

  return { initData, DialogLoad, onScrolltoUpper, addMessages }
}
