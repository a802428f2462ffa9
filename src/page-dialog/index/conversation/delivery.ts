import { core } from '@/core'
import { emitInTabs } from '@/core/browserTabs'
import { CallFailed } from '@/core/callFailed'
import { changeCachedRows } from '@/core/conversationCache'
import { type OutboxMessage, changeInOutbox, noteNewest, outboxOf } from '@/core/outbox'
import { on } from '@/platform/events'
import { qamsocket } from '@/qamsocket'
import { type ChatMessage, conversationKey, kinds } from '@/shared/chat'
import { previewText } from '@/shared/chat/previewText'
import { isRecord } from '@/shared/values'
import { confirmedMessages } from '@/utils/chat/postIntoChat'
import { SocketSend } from '@/utils/chat/socketFrames'
import { HistoryRefused, kindOf, loadMessagesBackTo } from '@/utils/chat/storedMessages'
import { isOffline } from '@/utils/connection'
import type { PostReply } from './conversation.dto'
import { isDailyLimit, refusalText, storedMessage } from './postReplies'
import { announcePost } from './previews'
import { insertMessages, isStoredAs, newestId, storedId } from './rows'

declare module '@/platform/events' {
  interface AppEvents {
    /** The server has stored a message of the outbox. `key`: of the conversation */
    ChatMessageStored: { key: string, message: ChatMessage }
    ChatMessageRefused: { key: string, reply: PostReply }
  }
}

/** After so many attempts in vain, a message no longer holds up the later ones. */
export const MAX_ATTEMPTS = 5

/** ms that the server took for the last message: it may take as long, or even twice as long, for the next */
let answerTime = 0

/** The member has to ask for the message to be sent again. */
export const stop = (id: string, more: Partial<OutboxMessage> = {}) =>
  changeInOutbox(id, ({ deleted }) => deleted ? null : { ...more, stopped: true })

/** Either the server may have the message, or it isn't known after which of its messages this one will be stored. */
export const needsLookup = ({ tried, outdated }: OutboxMessage) => tried || outdated

/** Posts a held message unless the server has it. Throws without an answer: a lookup that fails says nothing. */
export async function deliver(message: OutboxMessage): Promise<void> {
  if (needsLookup(message) && !await isMissing(message))
    return
  const { holder } = message
  const current = await changeInOutbox(message.id, (now) => {
    if (now.holder !== holder || now.stopped)
      return {}
    return now.deleted ? null : { tried: true }
  })
  if (current && current.holder === holder && !current.stopped)
    await post(current)
}

/** Looks for the message on the server. True if it isn't there and is to be posted. */
async function isMissing(message: OutboxMessage): Promise<boolean> {
  const { id, uid, place, row, tried, attempts = 0, after } = message
  const stored = await loadMessagesBackTo(place, tried ? after : Infinity).catch(async (error: unknown) => {
    if (!(error instanceof HistoryRefused))
      throw error
    core.toast(refusalText(error.reply) || '发送失败')
    await stop(id)
  })
  if (!stored)
    return false
  const own = tried ? stored.filter(other => other.uid === uid && storedId(other) > after) : []
  const found = own.find(other => isStoredAs(message, other))
  if (found) {
    await settle(message, found)
    return false
  }
  await changeInOutbox(id, () => ({ tried: false, attempts: attempts + Number(!!tried) }))
  noteNewest(place, newestId(stored), true)
  // The server may have rewritten the message beyond recognition, or a manager has recalled it: the member decides.
  const isUnclear = own.some(other => !confirmedMessages.has(other.id) && [kindOf(row.highmode), kinds.system].includes(kindOf(other.highmode)))
  if (isUnclear || (tried && attempts + 1 >= MAX_ATTEMPTS))
    await stop(id)
  return true
}

/** Posts a message that is marked as tried. Throws without an answer. */
export async function post(message: OutboxMessage): Promise<void> {
  const { id, route, body, place, writtenAt, failures } = message
  const postedAt = Date.now()
  const reply = await core.post<PostReply>(route, body, { quiet: failures > 0 || isOffline(), mayBeLost: true, workingTime: 2 * answerTime, requestid: `${id}-${writtenAt}` })
  answerTime = Date.now() - postedAt
  const stored = storedMessage(reply)
  if (stored) {
    relay(message, reply)
    return settle(message, stored, true)
  }
  if (!isRecord(reply) || reply.status === 1 || core.isSuccess(reply))
    throw new CallFailed('network')
  core.toast(refusalText(reply) || '发送失败')
  emitInTabs('ChatMessageRefused', { key: conversationKey(place), reply })
  // The server would refuse the other messages of the day, too.
  const others = isDailyLimit(reply) ? outboxOf(place).filter(({ tried }) => !tried) : []
  await Promise.all([...others.map(other => stop(other.id)), stop(id, { tried: false })])
}

/** Some servers leave it to the phone to tell the others. What has waited may be stored before the socket is back. */
function relay({ uid, place }: OutboxMessage, { socketdata, touid, socketurl }: PostReply) {
  if (!socketdata)
    return
  const { content, to } = socketdata
  const { type } = core.system.socket
  const tell = () => uid === core.userinfo.uid && SocketSend(content, type === 'tim' ? touid ?? to : to, socketurl, place.type === 'group')
  const isReady = type === 'local' ? qamsocket.Connected : type !== 'tim' || qamsocket.Heartbeat
  if (isReady)
    return void tell()
  const stopWaiting = on('QamSocketConnect', () => {
    stopWaiting()
    tell()
  })
}

/**
 * Moves a stored message from the outbox into the history. It leaves the outbox last, so that a restart loses nothing.
 * `isNewest`: it was stored just now, while others may have written after one that was found later.
 */
export async function settle({ id, place }: OutboxMessage, stored: ChatMessage, isNewest = false) {
  const key = conversationKey(place)
  if (place.type === 'normal' && !confirmedMessages.has(stored.id))
    core.get('dialog/notice', { cid: place.cid, type: place.type, mid: stored.id }, { quiet: true }).catch(() => {})
  confirmedMessages.add(stored.id)
  if (outboxOf(place).some(message => message.id === id && !message.deleted)) {
    const message = { ...stored, key: id }
    // An open page writes the copy by itself.
    if (qamsocket.ChatId !== key)
      changeCachedRows(place.type, place.cid, rows => insertMessages(rows, [message]))
    emitInTabs('ChatMessageStored', { key, message })
    if (isNewest)
      announcePost(place, stored.special.simpleContent || previewText(stored))
    // The list takes a conversation in which the member writes for read.
    if (!isNewest || qamsocket.ChatId !== key)
      emitInTabs('DialogListNeedRefresh', place)
  }
  noteNewest(place, storedId(stored))
  if (!await changeInOutbox(id, ({ deleted }) => deleted ? {} : null))
    return
  await core.get('dialog/cancelchat', { mid: stored.id }, { quiet: true })
  await changeInOutbox(id, () => null)
  emitInTabs('SRredialog', { type: 'redialog' })
}
