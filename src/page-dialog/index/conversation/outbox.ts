import { core } from '@/core'
import { type ChatMessage, type DialogType, conversationKey, kinds } from '@/shared/chat'
import { type ConversationCache, conversationCacheKey } from '@/core/conversationCache'
import { emitInTabs } from '@/core/tabs'
import type { UploadResult } from '@/core/uploads.dto'
import { isRecord } from '@/shared/values'
import { emit, on } from '@/platform/events'
import { isCutOff } from '@/utils/connection'
import { messageOf } from '@/utils/chat/messageOf'
import { confirmedMessages } from '@/utils/chat/postIntoChat'
import { previewText } from '@/shared/chat/previewText'
import { SocketSend } from '@/utils/chat/socketFrames'
import { type PostPlace, announcePost } from './previews'
import type { ArrivalsReply, PostReply } from './conversation.dto'
import { type UnsentMessage, failMessage, isOfAnother, isSending, isStoredAs, settleMessage, storedId, withStoredMedium } from './rows'
import { type Medium, dropMedium, uploadMedium } from './uploads'

/** A message that the server doesn't hold yet. */
export interface Letter {
  /** who wrote it */
  uid: number
  place: PostPlace
  /** the row that shows it */
  row: UnsentMessage
  /** the server's route */
  route: string
  /** it has been on its way before, and may have got through without an answer */
  tried?: boolean
}

/** What became of a message on its way to the server. */
interface MessageOutcome {
  type: DialogType
  cid: number
  /** the temporary id */
  id: ChatMessage['id']
  /** absent when it failed */
  stored?: ChatMessage
  /** it isn't sent again by itself */
  refused?: boolean
  /** the server has said why */
  answered?: boolean
  /** it goes out as soon as there is a connection */
  waiting?: boolean
  /** its member has deleted it */
  unwanted?: boolean
}

declare module '@/platform/events' {
  interface AppEvents {
    ChatMessageOutcome: MessageOutcome
    /** A message has set out, perhaps in another tab. */
    ChatMessageSent: { type: DialogType, cid: number, row: UnsentMessage }
    /** The file of a message is with the server; what is left to send is this body. */
    ChatMediumStored: { id: ChatMessage['id'], body: Record<string, unknown> }
  }
}

interface Tries {
  /** how often there was no way to the server */
  failures: number
  /** since when there is none although the phone is connected */
  stuckSince?: number
}

interface Waiting extends Letter, Tries {
  done: (reply?: PostReply) => void
}

/** A letter that finds no way on a good connection holds up those behind it for half a minute at most. */
const PATIENCE = 30_000
const FIRST_PAUSE = 1000
const LONGEST_PAUSE = 16_000

/** In the order in which they were written. They go on when their page is closed. */
let letters: Waiting[] = []
/** Messages whose files are still on their way, with their conversations. */
const parcels = new Map<ChatMessage['id'], string>()
/** What waits for the end of a message's way, whatever it is. */
const ends = new Map<ChatMessage['id'], () => void>()
/** Try at once again to bring those that found no way. */
const restingParcels = new Set<() => void>()
/** Conversations with a letter on its way: one after the other, or the server might store them in another order. */
const busy = new Set<string>()
/** Conversations whose first letter found no way, until it is tried again: what is written meanwhile tries nothing. */
const resting = new Map<string, ReturnType<typeof setTimeout>>()

// Ids stay unique among the unsent messages that earlier runs of the app have left in the cache.
let lastTemporary = Date.now()

export const temporaryId = () => `temp${++lastTemporary}` as const

const writtenAt = ({ row }: Letter) => Number(String(row.id).replace('temp', ''))

/** Brings a message to the server as soon as there is a way. Gives the server's answer, or nothing when it got none. */
export function sendLetter(letter: Letter): Promise<PostReply | undefined> {
  withdraw(letter.row.id)
  return new Promise((done) => {
    const next = letters.findIndex(other => writtenAt(other) > writtenAt(letter))
    letters.splice(next < 0 ? letters.length : next, 0, { ...letter, failures: 0, done })
    const key = conversationKey(letter.place)
    if (letter.tried)
      wake(key)
    else if (!resting.has(key))
      void work(key)
  })
}

/**
 * Messages with files, of one pick: the files travel side by side, the messages leave in their order. Texts that are
 * written meanwhile don't wait for them.
 */
export function sendParcels(pick: Letter[]): Promise<PostReply | undefined>[] {
  let before: Promise<unknown> = Promise.resolve()
  return pick.map((parcel) => {
    const packing = pack(parcel)
    const handed = before.then(async () => {
      const letter = await packing
      // In a record: the next one waits until this one is on its way, not until it has arrived.
      return { reply: letter && parcels.has(letter.row.id) ? sendLetter(letter) : undefined }
    })
    before = handed
    return handed.then(({ reply }) => reply)
  })
}

/** The letter that names the uploaded file; nothing when there won't be one. */
async function pack(parcel: Letter): Promise<Letter | undefined> {
  const { place, row } = parcel
  const { medium, ...unsent } = row.unsent
  withdraw(row.id)
  parcels.set(row.id, conversationKey(place))
  const file = medium && await bring(parcel, medium)
  if (!parcels.has(row.id))
    return undefined
  if (!file) {
    withdraw(row.id)
    arrive({ ...place, id: row.id, refused: file === null })
    return undefined
  }
  const body = { ...unsent.body, message: file.path, vid: file.vid ?? 0 }
  emitInTabs('ChatMediumStored', { id: row.id, body })
  changeKept(place, row.id, rows => withStoredMedium(rows, row.id, body))
  return { ...parcel, row: { ...row, unsent: { ...unsent, body } } }
}

/** The uploaded file, which waits for a way as a text does. Nothing when it found none, null when it can't be sent. */
async function bring({ uid, row, tried }: Letter, medium: Medium): Promise<UploadResult | null | undefined> {
  const tries: Tries = { failures: 0 }
  while (parcels.has(row.id) && uid === core.userinfo.uid) {
    try {
      return await uploadMedium(row.id, medium, tried || tries.failures > 0 || isCutOff()) ?? null
    }
    catch {
      emit('ChatUploadProgress', { id: row.id, percent: 0 })
      if (!goesOn(tries))
        break
      await nextTry(tries)
    }
  }
  return undefined
}

function nextTry(tries: Tries): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(go, pauseAfter(tries))
    restingParcels.add(go)
    function go() {
      clearTimeout(timer)
      restingParcels.delete(go)
      resolve()
    }
  })
}

/** The message is known to be stored, is sent in another way or isn't wanted any more. */
export function withdraw(id: ChatMessage['id']) {
  const letter = letters.find(({ row }) => row.id === id)
  drop(id)
  letter?.done()
}

function drop(id: ChatMessage['id']) {
  letters = letters.filter(({ row }) => row.id !== id)
  parcels.delete(id)
  // It may only be sent in another way.
  queueMicrotask(() => isWaiting(id) || ends.get(id)?.())
}

/** Until this tab has stopped trying to send the message. */
export async function whenOver(id: ChatMessage['id']): Promise<void> {
  if (isWaiting(id))
    await new Promise<void>(end => ends.set(id, end))
  ends.delete(id)
}

/** This tab brings it to the server as soon as it can. */
export const isWaiting = (id: ChatMessage['id']) => parcels.has(id) || letters.some(({ row }) => row.id === id)

function wake(key: string) {
  clearTimeout(resting.get(key))
  resting.delete(key)
  void work(key)
}

const pauseAfter = ({ failures }: Tries) => Math.min(FIRST_PAUSE * 2 ** (failures - 1), LONGEST_PAUSE)

function rest(letter: Waiting) {
  const key = conversationKey(letter.place)
  clearTimeout(resting.get(key))
  resting.set(key, setTimeout(wake, pauseAfter(letter), key))
}

async function work(key: string) {
  if (busy.has(key))
    return
  busy.add(key)
  try {
    let next: Waiting | undefined
    while ((next = letters.find(({ place }) => conversationKey(place) === key))) {
      if (!await deliver(next))
        break
    }
  }
  finally {
    busy.delete(key)
  }
}

/** False when it has to wait, and all after it: what is sent again by itself goes before what was written later. */
async function deliver(letter: Waiting): Promise<boolean> {
  const { uid, place, row, route, tried, done } = letter
  if (uid !== core.userinfo.uid) {
    withdraw(row.id)
    return true
  }
  const held = tried ? await findStored(letter) : undefined
  const reply = held ?? await core.post<PostReply>(route, row.unsent.body, { quiet: tried || isCutOff(), requestid: row.unsent.requestid }).catch(() => undefined)
  letter.tried = true
  const stored = storedMessage(reply)
  const isAnswered = isRecord(reply)
  const isHeld = !isAnswered && goesOn(letter)
  if (isHeld)
    rest(letter)
  if (isHeld && isCutOff()) {
    arrive({ ...place, id: row.id, waiting: true })
    return false
  }
  if (!isHeld)
    drop(row.id)
  arrive({ ...place, id: row.id, stored, refused: !isHeld && !stored, answered: isAnswered })
  if (stored)
    afterStored(letter, reply!, stored)
  else if (isLimit(reply))
    giveUp(place)
  done(isAnswered ? reply : undefined)
  return !isHeld
}

/** Whether it is tried once more. A phone without a connection waits for one, however long that takes. */
function goesOn(tries: Tries): boolean {
  tries.failures++
  tries.stuckSince = isCutOff() ? undefined : tries.stuckSince ?? Date.now()
  return !tries.stuckSince || Date.now() - tries.stuckSince < PATIENCE
}

const limits = ['最多发言', '超出群发言次数', '发言次数已达上限']

/** What the server says to a refused message. */
export function refusalText({ message }: PostReply): string {
  const text = isRecord(message) ? message.message : message
  return typeof text === 'string' ? text : ''
}

/** The member has used up the messages of the day. */
export const isLimit = (reply: PostReply | undefined) => isRecord(reply) && limits.some(limit => refusalText(reply).includes(limit))

/** The server would refuse everything else that waits for this conversation, too. */
function giveUp(place: PostPlace) {
  const key = conversationKey(place)
  const waiting = [
    ...letters.filter(letter => conversationKey(letter.place) === key).map(({ row }) => row.id),
    ...[...parcels].filter(([, conversation]) => conversation === key).map(([id]) => id),
  ]
  for (const id of waiting) {
    withdraw(id)
    arrive({ ...place, id, refused: true })
  }
}

/** The stored message, when the server took it. */
export function storedMessage(reply: PostReply | undefined): ChatMessage | undefined {
  return reply?.status === 1 || core.isSuccess(reply) ? messageOf(reply) : undefined
}

/** The server may hold it although its answer was lost. */
async function findStored({ uid, place: { type, cid }, row }: Letter): Promise<PostReply | undefined> {
  const settled = core.cachereadsync<ConversationCache>(conversationCacheKey(type, cid))?.message ?? []
  const { after } = row.unsent
  if (after === undefined)
    return undefined
  const reply = await core.get<ArrivalsReply>('dialog/redialog', { cid, dialogtype: type, lastmid: after }, { quiet: true }).catch(() => undefined)
  if (!core.isSuccess(reply) || !isRecord(reply.message))
    return undefined
  const message = reply.message.messages.find(stored =>
    stored.uid === uid && !confirmedMessages.has(storedId(stored)) && !isOfAnother(row, stored, settled) && isStoredAs(row, stored))
  return message && { type: 'success', message }
}

function afterStored({ place, row }: Letter, reply: PostReply, stored: ChatMessage) {
  const { type, cid } = place
  confirmedMessages.add(storedId(stored))
  if (row.highmode > kinds.text)
    dropMedium(row.id)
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

export function applyOutcome(rows: ChatMessage[], { id, stored, refused, answered, waiting, unwanted }: MessageOutcome) {
  if (unwanted)
    return rows.filter(row => row.id !== id)
  if (waiting)
    return rows.map(row => row.id === id ? { ...row, status: 0 } : row)
  return stored ? settleMessage(rows, id, stored) : failMessage(rows, id, refused, answered)
}

function arrive({ type, cid, id, stored, refused, answered, waiting }: MessageOutcome) {
  emitInTabs('ChatMessageOutcome', { type, cid, id, stored, refused, answered, waiting })
}

// Open pages of the conversation show it; without one the phone's copy is set right, which every tab has for itself.
on('ChatMessageOutcome', (outcome) => {
  const { id, unwanted } = outcome
  if (unwanted) {
    withdraw(id)
    dropMedium(id)
  }
  changeKept(outcome, id, rows => applyOutcome(rows, outcome))
})

/** The phone's copy of a conversation that holds the row, whether or not its page is open. */
function changeKept({ type, cid }: Pick<PostPlace, 'type' | 'cid'>, id: ChatMessage['id'], change: (rows: ChatMessage[]) => ChatMessage[]) {
  const key = conversationCacheKey(type, cid)
  const cache = core.cachereadsync<ConversationCache>(key)
  if (cache?.message.some(row => row.id === id))
    core.cachesetsync(key, { ...cache, message: change(cache.message) })
}

/** Whether a message got through can't be known once the app has been started anew. Some are still seen to. */
export function withInterrupted(rows: ChatMessage[], isSeenTo: (row: ChatMessage) => boolean): ChatMessage[] {
  return rows.reduce((held, row) => isSending(row) && !isWaiting(row.id) && !isSeenTo(row) ? failMessage(held, row.id) : held, rows)
}

/** Held by the tab that sends the message. */
export const lockOf = ({ id }: Pick<ChatMessage, 'id'>) => `message ${id}`

/** What an earlier run of the app, or another tab, has left unsent. */
export function leftBehind(rows: ChatMessage[]): UnsentMessage[] {
  return rows.filter((row): row is UnsentMessage => 'unsent' in row && !(row as UnsentMessage).unsent.refused && !isWaiting(row.id))
}

function sendWaiting() {
  new Set(letters.map(({ place }) => conversationKey(place))).forEach(wake)
  restingParcels.forEach(go => go())
}

on('QamSocketConnect', sendWaiting)
on('NetworkStatusChange', ({ isConnected }) => {
  if (isConnected)
    sendWaiting()
})
