import { toRaw } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { core } from '@/core'
import { mayBeOutdated, readCard } from '@/core/messageCards'
import type { ServerReply } from '@/core/reply.dto'
import { emit, useEvent } from '@/platform/events'
import { onShow, onUnload, usePage } from '@/platform/pages'
import { type ChatMessage, kinds } from '@/shared/chat'
import { blankMessage } from '@/shared/chat/blankMessage'
import { isRecord } from '@/shared/values'
import { messageOf } from '@/utils/chat/messageOf'
import { type MessagePage, loadMessagePage } from '@/utils/chat/storedMessages'
import { isOffline } from '@/utils/connection'
import { readEach } from '@/utils/readEach'
import type { ArrivalsReply, DialogReply } from './conversation.dto'
import { emptyReply } from './newConversation'
import { emitDialogPostPreview } from './previews'
import { onReconnect, retryDelay } from './retries'
import { insertMessages, newestId, replaceMessages, storedId, temporaryId, withVoicesStopped, withoutCleared } from './rows'
import type { Messages } from './useMessages'

/** A reader who has missed more pages than these is taken to the newest message. */
const MAX_MISSED_PAGES = 20
/** When more messages than these have arrived one by one, the newest page is smaller than a list of all. */
const MAX_LISTED_AGAIN = 30

/**
 * Loads the conversation: first the cached messages, then the server's in their place, and again whenever the connection
 * is back.
 */
export function useLoading({ chat, shownRows, findMessage, cleared, changeRows, whileChanging, rowsOf, addMessages, DialogCache, readCache, GotoLastmsg }: Messages) {
  const { isOnTop } = usePage()
  let closed = false
  let latestLoad = 0
  let failures = 0
  /**
   * The server has listed everything up to this id. A message that arrives by itself says nothing about those before it,
   * which may be the member's own from another page.
   */
  let listedid = 0
  const retry = useDelay(() => void DialogLoad(), () => retryDelay(failures))
  const params = () => ({ cid: chat.chatid, dialogtype: chat.type })

  function showCached() {
    const cache = readCache()
    if (!cache?.message)
      return
    if (cache.postApi && typeof cache.postApi === 'object')
      Object.assign(chat.postApi, cache.postApi)
    const rows = readEach(cache.message, readCard)
    chat.showsUnsentOnly = rows.some(mayBeOutdated)
    chat.chatHasRemain = !!cache.hasRemain
    const page = withoutCleared({ messages: withVoicesStopped(rows), firstid: cache.firstid }, cleared())
    Object.assign(chat.data, page, { title: cache.title || chat.data.title, lastid: cache.lastid })
  }

  function initData() {
    showCached()
    void DialogLoad()
  }

  /**
   * Replaces the history with the server's. The current rows stay until that is here. `isAsked`: the member waits for it
   * and is always told of a failure.
   */
  const DialogLoad = (isAsked = false) => whileChanging(async (withChanges) => {
    const load = ++latestLoad
    // A visitor's reply counts as well: it asks to sign in.
    const isLatest = () => !closed && load === latestLoad && chat.owner === core.userinfo.uid
    retry.cancel()
    // An empty page shows the error itself, and offline members see a notice already. A covered page stays silent.
    const quiet = !isAsked && (!shownRows.value.length || failures > 0 || isOffline() || (chat.inited && !isOnTop()))
    const reply = await core.get<Partial<DialogReply>>('dialog', { ...params(), lastid: 0 }, { quiet }).catch(() => undefined)
    const record = isRecord(reply) && !core.isServerReply(reply) ? reply as Partial<DialogReply> : undefined
    const page = record && await withOlderPages(record, isLatest).catch(() => undefined)
    if (!isLatest())
      return
    if (!page)
      return fail(reply)
    listedid = Math.max(listedid, record.lastid ?? 0, newestId(record.messages ?? []))
    const messages = withChanges(rowsOf(page.messages)).filter(row => storedId(row) >= page.firstid)
    applyReply({ ...emptyReply(), ...record, ...withoutCleared({ messages, firstid: page.firstid }, cleared()) })
  })

  /** Members who read or select older messages keep them: these are loaded again, too, so that recalls reach them. */
  async function withOlderPages({ messages = [], firstid = 0 }: Partial<DialogReply>, isLatest: () => boolean): Promise<MessagePage> {
    let page = withoutCleared({ messages, firstid }, cleared())
    const { lastid } = chat.data
    // Readers learn of new messages before all their pages are here again.
    if (isLatest() && chat.viewHistory && firstid <= lastid)
      addMessages(messages)
    for (let pages = 1; isLatest() && (chat.viewHistory || chat.selecting) && page.firstid > chat.data.firstid; pages++) {
      if (pages > MAX_MISSED_PAGES && page.firstid > lastid) {
        void GotoLastmsg(true)
        break
      }
      const older = await loadMessagePage({ type: chat.type, cid: chat.chatid }, page.firstid)
      page = withoutCleared({ messages: [...older.messages, ...page.messages], firstid: older.firstid }, cleared())
    }
    return page
  }

  function fail(reply: unknown) {
    Object.assign(chat, { isCurrent: false, showsUnsentOnly: false })
    // A member without access is sent back to the previous page, so a retry button would be useless.
    const isSentBack = core.isServerReply(reply) && (reply.redirect === '' || reply.redirect === 'back')
    chat.loadFailed = !chat.inited && !isSentBack
    if (core.isServerReply(reply))
      return void core.report(reply, true)
    failures++
    retry.restart()
  }

  function applyReply(reply: DialogReply) {
    const { lastid } = chat.data
    const messages = replaceMessages(toRaw(chat.data.messages), reply.messages)
    failures = 0
    Object.assign(chat.postApi, reply.postApi)
    chat.data = { ...reply, messages, lastid: Math.max(reply.lastid, newestId(messages)) }
    Object.assign(chat, { isCurrent: true, showsUnsentOnly: false, loadFailed: false })

    if (!chat.inited) {
      emit('DialogLaunch', { type: chat.type, cid: chat.chatid })
      safeRemind(reply.safeRemind)
      chat.inited = true
    }
    DialogCache()
    if (chat.data.lastid > lastid)
      void GotoLastmsg()
  }

  /** Shows the server's safety reminder as a local row, once in each conversation. */
  function safeRemind(text = '') {
    if (!text || chat.chatHasRemain)
      return
    chat.chatHasRemain = true
    const message = `<i class="cuIcon-warnfill text-orange margin-right-xs"></i>${text}`
    const notice = blankMessage({ id: temporaryId(), highmode: kinds.system, message, special: { type: 'notice', value: '' }, addtime: Math.floor(Date.now() / 1000) })
    const after = chat.data.lastid
    changeRows(rows => insertMessages(rows, [{ ...notice, after }]))
  }

  /** Loads the messages that were stored while the page was covered and haven't arrived by themselves. */
  const catchUp = () => whileChanging(async (withChanges) => {
    const reply = await core.get<ArrivalsReply>('dialog/redialog', { ...params(), lastmid: listedid }, { quiet: true }).catch(() => undefined)
    if (closed || !core.isServerReply(reply))
      return
    const { messages = [] } = core.isSuccess(reply) && isRecord(reply.message) ? reply.message : {}
    listedid = Math.max(listedid, newestId(messages))
    const missing = withChanges(messages).filter(({ id }) => !findMessage(id))
    const last = missing.at(-1)
    if (last) {
      const isNewest = storedId(last) > chat.data.lastid
      addMessages(missing)
      if (isNewest)
        emitDialogPostPreview(chat, last)
    }
    if (reply.redirect)
      core.toast(typeof reply.message === 'string' ? reply.message : '', reply.redirect, reply.type)
  })

  /** Loads one message and adds it. */
  async function GetnewChat(mid: ChatMessage['id']) {
    const setread = Number(chat.inDialog && !chat.viewHistory)
    const reply = await core.post<ServerReply>('dialog/getnewchat', { mid, ...params(), setread }).catch(() => undefined)
    const message = core.isSuccess(reply) && messageOf(reply)
    if (!message) {
      core.report(reply)
      return
    }
    addMessages([message])
    emitDialogPostPreview(chat, message)
  }

  onShow(() => {
    const isBusy = toRaw(chat.data.messages).filter(row => storedId(row) > listedid).length > MAX_LISTED_AGAIN
    // Members who read or select older messages would get all their pages again.
    if (chat.isCurrent && (!isBusy || chat.viewHistory || chat.selecting))
      void catchUp()
    else if (chat.inited || chat.loadFailed)
      void DialogLoad()
  })
  useEvent('QamSocketDisconnect', () => { chat.isCurrent = false })
  onReconnect(() => {
    if (latestLoad)
      void DialogLoad()
  })
  useEvent('SRredialog', () => void DialogLoad())
  onUnload(() => { closed = true })

  return { initData, DialogLoad, GetnewChat }
}

export type Loading = ReturnType<typeof useLoading>
