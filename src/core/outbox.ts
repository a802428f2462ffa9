import { computed, ref, shallowReactive } from 'vue'
import { removeKeptFile } from '@/platform/keptFiles'
import type { CompressOptions } from '@/platform/pictures'
import { shareInTabs, storage } from '@/platform/storage'
import { type ChatMessage, type DialogType, conversationKey } from '@/shared/chat'
import { cacheKey } from './cache'
import { keepOnReload } from './persistentKeys'
import { state } from './state'

/** A conversation with the fields that the conversation list shows. */
export interface PostPlace {
  type: DialogType
  cid: number
  title: string
  avatar: string
}

/** How the file of a message is uploaded. */
export interface MediaUpload {
  type: 'image' | 'video' | 'audio'
  /** fields that go with the file */
  fields?: Record<string, unknown>
  /** how a picture is compressed first; absent to upload it unchanged */
  compress?: CompressOptions
}

/** A message that the server hasn't stored yet, as far as this phone knows. */
export interface OutboxMessage {
  id: `temp${string}`
  /** the member who wrote it */
  uid: number
  place: PostPlace
  /** milliseconds; the messages of a conversation are sent in this order */
  writtenAt: number
  /** how it is shown meanwhile */
  row: ChatMessage
  route: string
  body: Record<string, unknown>
  /** set if it has a file; the file's path becomes `body.message` once it is uploaded */
  medium?: MediaUpload
  /** id of the newest stored message known before it was posted */
  after: number
  /** it was written without a connection or before the history was loaded, so `after` may be long outdated */
  outdated?: boolean
  /** it was posted without an answer, so the server may have stored it */
  tried?: boolean
  /** how often it was posted, or its file uploaded, without an answer although the phone had a connection */
  attempts?: number
  /** failed steps of any kind, which lengthen the pause before the next */
  failures: number
  /** it is marked as failed, though the sender may still be trying; a stopped message always is */
  failed?: boolean
  /** it is only sent again if the member asks for it */
  stopped?: boolean
  /** the member has deleted it, and the server's copy, if there is one, is still to be deleted */
  deleted?: boolean
  /** the tab that is working on it */
  holder?: string
  /** milliseconds; no tab takes it up earlier */
  notBefore?: number
}

const KEY_PREFIX = 'outbox_'
const FILE_PREFIX = 'chat-'

const keyOf = (id: string) => cacheKey(`${KEY_PREFIX}${id}`)
const isOutboxKey = (key: string) => key.startsWith(KEY_PREFIX)

const changes = ref(0)
shareInTabs(isOutboxKey, () => changes.value++)
keepOnReload(isOutboxKey)

/**
 * What was learnt about a conversation while messages were waiting. They take it over when they are posted or stopped:
 * writing it into each of them would take minutes when there are hundreds.
 */
interface History {
  /** id of its newest stored message */
  newest: number
  /** `writtenAt` of the last message that was waiting */
  until: number
  /** the same for the last lookup, after which `after` isn't outdated */
  checkedUntil: number
}

const historyKey = ({ uid, place }: Pick<OutboxMessage, 'uid' | 'place'>) => cacheKey(`outboxhistory_${conversationKey(place)}_${uid}`)
const isHistoryKey = (key: string) => key.startsWith('outboxhistory_')
shareInTabs(isHistoryKey)
keepOnReload(isHistoryKey)

function withHistory(message: OutboxMessage): OutboxMessage {
  const { tried, stopped, writtenAt, after, outdated } = message
  const known = tried || stopped ? undefined : storage.get<History>(historyKey(message))
  if (!known || writtenAt > known.until)
    return message
  return { ...message, after: Math.max(after, known.newest), outdated: outdated && writtenAt > known.checkedUntil }
}

/**
 * Notes the newest message of a conversation. Those that haven't been posted yet will be stored after it, which tells
 * them from earlier ones of the same text. `isChecked`: the server was just asked.
 */
export function noteNewest(place: PostPlace, newest: number, isChecked = false): void {
  const last = outboxOf(place).findLast(({ tried, stopped }) => !tried && !stopped)
  if (!last)
    return
  const key = historyKey(last)
  const known = storage.get<History>(key)
  const until = last.writtenAt
  storage.set(key, { newest: Math.max(newest, known?.newest ?? 0), until, checkedUntil: isChecked ? until : known?.checkedUntil ?? 0 } satisfies History)
}

/**
 * The ids of waiting messages that the phone couldn't store. They are lost when the app closes, which members have to
 * know unless the messages are about to be sent.
 */
export const unstored = shallowReactive(new Set<string>())
/** ms */
const SENDING_TIME = 1500

async function checkStored(id: string) {
  if (await storage.isStored(keyOf(id)))
    unstored.delete(id)
  else if (!unstored.has(id))
    setTimeout(() => storage.get(keyOf(id)) && unstored.add(id), SENDING_TIME)
}

/** The signed-in member's unsent messages of all conversations and tabs, oldest first. */
export const outbox = computed(() => {
  void changes.value
  const { uid } = state.userinfo
  return storage.keys().filter(isOutboxKey)
    .flatMap((key) => {
      const message = storage.get<OutboxMessage>(key)
      return message?.uid === uid && key === keyOf(message.id) ? { ...withHistory(message), failed: message.failed || message.stopped } : []
    })
    .sort((one, other) => one.writtenAt - other.writtenAt)
})

export const outboxOf = (place: { type: string, cid: number }) => outbox.value.filter(message => conversationKey(message.place) === conversationKey(place))

/** The time of now, but later than that of every waiting message, even if the clock was set back. */
export const nextWritingTime = () => Math.max(Date.now(), (outbox.value.at(-1)?.writtenAt ?? 0) + 1)

export function addToOutbox(message: OutboxMessage) {
  storage.create(keyOf(message.id), message)
  void checkStored(message.id)
}

/**
 * Changes a message as it is now, whatever other tabs have done to it; null removes it. Gives the changed message, or
 * undefined if it is gone.
 */
export async function changeInOutbox(id: string, change: (message: OutboxMessage) => Partial<OutboxMessage> | null): Promise<OutboxMessage | undefined> {
  let removed: OutboxMessage | undefined
  const changed = await storage.update<OutboxMessage>(keyOf(id), (stored) => {
    const message = withHistory(stored)
    const fields = change(message)
    removed = fields ? undefined : message
    return fields ? { ...message, ...fields } : undefined
  })
  void checkStored(id)
  if (removed?.medium)
    removeFiles(id).catch(error => console.warn('The file of a message was not removed:', error))
  if (removed && !outboxOf(removed.place).length)
    storage.remove(historyKey(removed))
  return changed
}

/** Ends the pauses after failed attempts. */
export function retryOutbox() {
  for (const { id } of outbox.value.filter(({ failures }) => failures))
    void changeInOutbox(id, ({ holder }) => holder ? {} : { notBefore: undefined })
}

/** The member doesn't want the message to be sent any more. */
export const deleteFromOutbox = (id: string) => changeInOutbox(id, ({ tried, stopped }) => tried && !stopped ? { deleted: true } : null)

/** The key of a message's file, or of its poster, among the kept files. */
export const outboxFileKey = (id: string, part: 'file' | 'poster') => `${FILE_PREFIX}${id}${part === 'file' ? '' : `-${part}`}`

const removeFiles = (id: string) => Promise.all([removeKeptFile(outboxFileKey(id, 'file')), removeKeptFile(outboxFileKey(id, 'poster'))])
