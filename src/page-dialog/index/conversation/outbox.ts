import { core } from '@/core'
import { type ConversationCache, conversationCacheKey } from '@/core/conversationCache'
import { on } from '@/platform/events'
import { type ChatMessage, conversationKey, kinds } from '@/shared/chat'
import { previewText } from '@/shared/chat/previewText'
import { isRecord } from '@/shared/values'
import { confirmedMessages } from '@/utils/chat/postIntoChat'
import { SocketSend } from '@/utils/chat/socketFrames'
import { isOffline } from '@/utils/connection'
import type { ArrivalsReply, PostReply } from './conversation.dto'
import { reportOutcome } from './outcomes'
import { isDailyLimit, storedMessage } from './postReplies'
import { type PostPlace, announcePost } from './previews'
import { type Attempts, onReconnect, retryDelay, shouldRetry } from './retries'
import { type UnsentMessage, failMessage, isOfAnother, isSending, isStoredAs, storedId } from './rows'
import { removeMediaFile } from './uploads'

/** A message for the server, with what is needed to send it. */
export interface QueuedMessage {
  /** the member who wrote it */
  uid: number
  place: PostPlace
  /** the row that shows the message */
  row: UnsentMessage
  /** the server's route */
  route: string
  /** the message was sent before without an answer, so the server may have stored it */
  tried?: boolean
}

interface QueueEntry extends QueuedMessage, Attempts {
  /** the member has deleted the message, perhaps while its request was running */
  deleted?: boolean
  resolve: (reply?: PostReply) => void
}

/**
 * The messages of all conversations, in the order in which they were written. They are sent even after their page is
 * closed.
 */
let queue: QueueEntry[] = []
/** Messages whose files have to be uploaded before they join the queue, with the keys of their conversations. */
export const uploading = new Map<ChatMessage['id'], string>()
/** Functions that resolve the promises of `untilSettled`, by message. */
const settledCallbacks = new Map<ChatMessage['id'], () => void>()
/** Conversations with a running request. Parallel requests could be stored in another order. */
const activeConversations = new Set<string>()
/** Conversations whose first message waits for its retry. New messages don't start a request meanwhile. */
const retryTimers = new Map<string, ReturnType<typeof setTimeout>>()

// Starts with the time, so that ids stay unique among the unsent messages that earlier runs of the app have left in the
// cache.
let lastTemporary = Date.now()

export const temporaryId = () => `temp${++lastTemporary}` as const

const writtenAt = ({ row }: QueuedMessage) => Number(String(row.id).replace('temp', ''))

/**
 * Sends a message as soon as there is a connection. Resolves with the server's reply, or with undefined without one.
 */
export function queueMessage(message: QueuedMessage): Promise<PostReply | undefined> {
  cancelSending(message.row.id)
  return new Promise((resolve) => {
    const next = queue.findIndex(other => writtenAt(other) > writtenAt(message))
    queue.splice(next < 0 ? queue.length : next, 0, { ...message, failures: 0, resolve })
    const key = conversationKey(message.place)
    if (message.tried)
      retryNow(key)
    else if (!retryTimers.has(key))
      void processQueue(key)
  })
}

/** Stops sending a message: it is already stored, is about to be queued again, or was deleted. */
export function cancelSending(id: ChatMessage['id']) {
  const entry = queue.find(({ row }) => row.id === id)
  removeFromQueue(id)
  entry?.resolve()
}

function removeFromQueue(id: ChatMessage['id']) {
  queue = queue.filter(({ row }) => row.id !== id)
  uploading.delete(id)
  // The caller may queue the message again at once.
  queueMicrotask(() => isPending(id) || settledCallbacks.get(id)?.())
}

/** Resolves when this tab has stopped trying to send the message. */
export async function untilSettled(id: ChatMessage['id']): Promise<void> {
  if (isPending(id))
    await new Promise<void>(resolve => settledCallbacks.set(id, resolve))
  settledCallbacks.delete(id)
}

/** This tab is sending the message, or will send it when there is a connection. */
export const isPending = (id: ChatMessage['id']) => uploading.has(id) || queue.some(({ row }) => row.id === id)

function retryNow(key: string) {
  clearTimeout(retryTimers.get(key))
  retryTimers.delete(key)
  void processQueue(key)
}

function scheduleRetry(entry: QueueEntry) {
  const key = conversationKey(entry.place)
  clearTimeout(retryTimers.get(key))
  retryTimers.set(key, setTimeout(retryNow, retryDelay(entry), key))
}

async function processQueue(key: string) {
  if (activeConversations.has(key))
    return
  activeConversations.add(key)
  try {
    let next: QueueEntry | undefined
    while ((next = queue.find(({ place }) => conversationKey(place) === key))) {
      if (!await deliver(next))
        break
    }
  }
  finally {
    activeConversations.delete(key)
  }
}

/**
 * False when the message has to be retried. The later messages of the conversation then wait for it, to keep their
 * order.
 */
async function deliver(entry: QueueEntry): Promise<boolean> {
  const { uid, place, row, route, tried, resolve } = entry
  if (uid !== core.userinfo.uid) {
    cancelSending(row.id)
    return true
  }
  const found = tried ? await findStored(entry) : undefined
  const reply = found ?? await core.post<PostReply>(route, row.unsent.body, { quiet: tried || isOffline(), requestid: row.unsent.requestid }).catch(() => undefined)
  entry.tried = true
  const stored = storedMessage(reply)
  if (entry.deleted) {
    if (stored)
      core.get('dialog/cancelchat', { mid: stored.id }, { quiet: true }).catch(() => {})
    return true
  }
  const isAnswered = isRecord(reply)
  const isRetried = !isAnswered && shouldRetry(entry)
  if (isRetried)
    scheduleRetry(entry)
  if (isRetried && isOffline()) {
    reportOutcome({ ...place, id: row.id, waiting: true })
    return false
  }
  if (!isRetried)
    removeFromQueue(row.id)
  reportOutcome({ ...place, id: row.id, stored, refused: !isRetried && !stored, answered: isAnswered })
  if (stored)
    afterStored(entry, reply!, stored)
  else if (isDailyLimit(reply))
    refusePending(place)
  resolve(isAnswered ? reply : undefined)
  return !isRetried
}

/** Gives up the other pending messages of a conversation, which the server would refuse, too. */
function refusePending(place: PostPlace) {
  const key = conversationKey(place)
  const pending = [
    ...queue.filter(entry => conversationKey(entry.place) === key).map(({ row }) => row.id),
    ...[...uploading].filter(([, conversation]) => conversation === key).map(([id]) => id),
  ]
  for (const id of pending) {
    cancelSending(id)
    reportOutcome({ ...place, id, refused: true })
  }
}

/** Looks on the server for a message whose reply was lost. */
async function findStored({ uid, place: { type, cid }, row }: QueuedMessage): Promise<PostReply | undefined> {
  const cachedRows = core.cachereadsync<ConversationCache>(conversationCacheKey(type, cid))?.message ?? []
  const { after } = row.unsent
  if (after === undefined)
    return undefined
  const reply = await core.get<ArrivalsReply>('dialog/redialog', { cid, dialogtype: type, lastmid: after }, { quiet: true }).catch(() => undefined)
  if (!core.isSuccess(reply) || !isRecord(reply.message))
    return undefined
  const message = reply.message.messages.find(stored =>
    stored.uid === uid && !confirmedMessages.has(storedId(stored)) && !isOfAnother(row, stored, cachedRows) && isStoredAs(row, stored))
  return message && { type: 'success', message }
}

function afterStored({ place, row }: QueuedMessage, reply: PostReply, stored: ChatMessage) {
  const { type, cid } = place
  confirmedMessages.add(storedId(stored))
  if (row.highmode > kinds.text)
    removeMediaFile(row.id)
  const { message, highmode } = row.unsent.body
  if (message)
    announcePost(place, previewText({ highmode: Number(highmode) || kinds.plain, message: String(message) }))
  if (reply.socketdata) {
    const { content, to } = reply.socketdata
    SocketSend(content, core.system.socket.type === 'tim' ? reply.touid ?? to : to, reply.socketurl, type === 'group')
  }
  if (type === 'normal')
    core.get('dialog/notice', { cid, type, mid: stored.id }, { quiet: true }).catch(() => {})
}

// Any tab may be sending the message.
on('ChatMessageOutcome', ({ id, deleted }) => {
  if (!deleted)
    return
  queue.filter(({ row }) => row.id === id).forEach(entry => entry.deleted = true)
  cancelSending(id)
  removeMediaFile(id)
})

/**
 * Marks as failed what was being sent when the app was closed, except messages that are pending here or `isResumed`
 * names.
 */
export function failInterrupted(rows: ChatMessage[], isResumed: (row: ChatMessage) => boolean): ChatMessage[] {
  return rows.reduce((checked, row) => isSending(row) && !isPending(row.id) && !isResumed(row) ? failMessage(checked, row.id) : checked, rows)
}

/** The name of the lock that a tab has while it sends the message. */
export const lockName = ({ id }: Pick<ChatMessage, 'id'>) => `message ${id}`

/** Messages that an earlier run of the app, or another tab, has left unsent. */
export function unfinishedMessages(rows: ChatMessage[]): UnsentMessage[] {
  return rows.filter((row): row is UnsentMessage => 'unsent' in row && !(row as UnsentMessage).unsent.refused && !isPending(row.id))
}

onReconnect(() => new Set(queue.map(({ place }) => conversationKey(place))).forEach(retryNow))
