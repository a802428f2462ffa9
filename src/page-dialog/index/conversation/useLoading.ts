import { toRaw } from 'vue'
import { core } from '@/core'
import { runningInTabs } from '@/core/browserTabs'
import { mayBeOutdated, readCard } from '@/core/messageCards'
import type { ServerReply } from '@/core/reply.dto'
import { emit, useEvent } from '@/platform/events'
import { onShow, onUnload } from '@/platform/pages'
import { type ChatMessage, kinds } from '@/shared/chat'
import { isRecord } from '@/shared/values'
import { messageOf } from '@/utils/chat/messageOf'
import { isOffline } from '@/utils/connection'
import type { ArrivalsReply, DialogReply } from './conversation.dto'
import { mergePage, withoutCleared } from './loadedRows'
import { emptyReply } from './newConversation'
import { lockName, temporaryId, failInterrupted } from './outbox'
import { emitDialogPostPreview } from './previews'
import { isUnsent, newestId, receiveMessages, withVoicesStopped } from './rows'
import type { Messages } from './useMessages'

/**
 * Loads the conversation: first the cached messages, then the server's, and new ones whenever the page or connection is
 * back.
 */
export function useLoading({ chat, isOwners, changeRows, addMessages, countReader, DialogCache, readCache, GotoLastmsg }: Messages) {
  let closed = false
  let latestLoad = 0
  const params = () => ({ cid: chat.chatid, dialogtype: chat.type })

  function showCached() {
    const cache = readCache()
    if (!cache?.message)
      return
    if (cache.postApi && typeof cache.postApi === 'object')
      Object.assign(chat.postApi, cache.postApi)
    chat.data.title = cache.title || chat.data.title
    chat.showsUnsentOnly = cache.message.some(mayBeOutdated)
    chat.cleared = cache.cleared ?? 0
    chat.data.messages = withVoicesStopped(failInterrupted(cache.message, isUnsent))
    chat.data.lastid = cache.lastid
    chat.data.firstid = cache.firstid
    chat.chatHasRemain = !!cache.hasRemain
  }

  function initData() {
    showCached()
    void DialogLoad()
  }

  /** Loads the conversation with its newest messages. The current rows stay until the reply is here. */
  async function DialogLoad() {
    const load = ++latestLoad
    chat.loadFailed = false
    // An empty page shows the error itself, and offline members see a notice already.
    const quiet = !chat.data.messages.length || isOffline()
    const reply = await core.get<Partial<DialogReply>>('dialog', { ...params(), lastid: 0 }, { quiet }).catch(() => undefined)
    if (closed || load !== latestLoad || !isOwners())
      return
    // A proxy may reply with an error page instead of JSON.
    if (isRecord(reply) && !core.isServerReply(reply))
      return applyReply(reply)
    chat.showsUnsentOnly = false
    // A member without access is sent back to the previous page, so a retry button would be useless.
    const isSentBack = core.isServerReply(reply) && (reply.redirect === '' || reply.redirect === 'back')
    chat.loadFailed = !chat.data.messages.length && !isSentBack
    core.report(reply, true)
    if (!chat.inited)
      await showInterrupted()
  }

  /**
   * Unsent messages aren't resumed without the conversation, so they are shown as failed, unless another tab is sending
   * them.
   */
  async function showInterrupted() {
    const work = await runningInTabs()
    changeRows(rows => failInterrupted(rows, row => work.has(lockName(row))))
  }

  function applyReply(reply: Partial<DialogReply>) {
    const page = withoutCleared({ ...emptyReply(), ...reply, messages: (reply.messages ?? []).map(readCard) }, chat.cleared)
    page.lastid = Math.max(page.lastid, newestId(page.messages))
    const { lastid } = chat.data
    const { messages, firstid } = mergePage({ ...chat.data, messages: toRaw(chat.data.messages) }, page)
    const rows = receiveMessages(messages, page.messages, chat.owner)
    Object.assign(chat.postApi, reply.postApi)
    chat.showsUnsentOnly = false
    chat.data = { ...page, messages: rows, firstid, lastid: Math.max(page.lastid, newestId(rows)) }

    // The peer may have read messages since they were cached.
    const read = page.messages.findLast(row => row.uid === chat.owner && row.isread)
    if (read && chat.type === 'normal')
      countReader(read.id)

    if (!chat.inited) {
      emit('DialogLaunch', { type: chat.type, cid: chat.chatid })
      safeRemind(page.safeRemind)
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
    const notice = { id: temporaryId(), uid: 0, highmode: kinds.system, status: 1, message, special: { type: 'notice', value: '' }, addtime: Math.floor(Date.now() / 1000) }
    changeRows(rows => [...rows, notice as ChatMessage])
  }

  /** Loads the messages that arrived while the page was covered. */
  async function catchUp() {
    const reply = await core.get<ArrivalsReply>('dialog/redialog', { ...params(), lastmid: chat.data.lastid }, { quiet: true }).catch(() => undefined)
    if (closed || !core.isServerReply(reply))
      return
    const { messages = [] } = core.isSuccess(reply) && isRecord(reply.message) ? reply.message : {}
    const last = messages.at(-1)
    if (last) {
      addMessages(messages)
      emitDialogPostPreview(chat, last)
    }
    if (reply.redirect)
      core.toast(typeof reply.message === 'string' ? reply.message : '', reply.redirect, reply.type)
  }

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
    if (chat.inited)
      void catchUp()
    else if (chat.loadFailed)
      void DialogLoad()
  })
  useEvent('QamSocketConnect', () => {
    if (latestLoad)
      void DialogLoad()
  })
  useEvent('SRredialog', () => void DialogLoad())
  onUnload(() => { closed = true })

  return { initData, DialogLoad, GetnewChat }
}

export type Loading = ReturnType<typeof useLoading>
