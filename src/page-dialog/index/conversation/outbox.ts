import { watch } from 'vue'
import { CallFailed } from '@/core/callFailed'
import { type OutboxMessage, addToOutbox, changeInOutbox, outbox, outboxOf, retryOutbox } from '@/core/outbox'
import { newId } from '@/platform/newId'
import { conversationKey } from '@/shared/chat'
import { isOffline } from '@/utils/connection'
import { deliver, needsLookup, post } from './delivery'
import { MAX_RETRY_DELAY, onReconnect, retryDelay } from './retries'
import { followFiles, uploadFileOf } from './uploads'

/*
 * The sender, which empties the outbox. Every tab runs it. A tab works on a message only while it holds it, so that a
 * message is neither sent twice nor stuck with a tab that was closed or frozen.
 */

const TAB = newId()
/**
 * Milliseconds for which a message is held; its tab renews that while it works. A request that was cut off by a restart
 * has this time to arrive, before the message is looked up.
 */
const HOLD_TIME = 5000
const RENEW_INTERVAL = 1500
/** More would slow down the app's other requests. */
const MAX_PARALLEL_UPLOADS = 3

/** What this tab is working on. */
const running = new Map<string, AbortController>()
let timer: ReturnType<typeof setTimeout> | undefined

const hold = () => ({ holder: TAB, notBefore: Date.now() + HOLD_TIME })
const needsUpload = ({ medium, body }: OutboxMessage) => !!medium && !body.message

/** Milliseconds until a message may be taken up. A longer wait means that the clock was set back. */
function waitOf({ notBefore = 0 }: OutboxMessage, now = Date.now()): number {
  const wait = notBefore - now
  return wait > MAX_RETRY_DELAY ? 0 : wait
}

/**
 * The message that a conversation posts next: one at a time, since parallel requests could be stored in another order.
 * An upload only holds up later files of its kind, which may have been chosen with it.
 */
function nextToPost(waiting: OutboxMessage[]): OutboxMessage | undefined {
  const isHeldUp = ({ medium }: OutboxMessage, at: number) => waiting.slice(0, at + 1).some(earlier => needsUpload(earlier) && earlier.medium?.type === medium?.type)
  return waiting.find(({ tried }) => tried) ?? waiting.find((message, at) => !isHeldUp(message, at))
}

const waitingIn = (place: OutboxMessage['place']) => outboxOf(place).filter(({ stopped }) => !stopped)

function sendDue() {
  const waiting = outbox.value.filter(({ stopped }) => !stopped)
  running.forEach((work, id) => waiting.some(message => message.id === id) || work.abort())

  const places = new Map(waiting.map(({ place }) => [conversationKey(place), place]))
  const next = [...waiting.filter(needsUpload).slice(0, MAX_PARALLEL_UPLOADS), ...[...places.values()].flatMap(place => nextToPost(waitingIn(place)) ?? [])]
    .filter(({ id }) => !running.has(id))
  const now = Date.now()
  next.filter(message => waitOf(message, now) <= 0).forEach(({ id }) => void work(id, signal => takeUp(id, signal)))

  const waits = next.map(message => waitOf(message, now)).filter(wait => wait > 0)
  clearTimeout(timer)
  timer = waits.length ? setTimeout(sendDue, Math.min(...waits)) : undefined
}

async function takeUp(id: string, signal: AbortSignal) {
  const message = await changeInOutbox(id, current => current.stopped || waitOf(current) > 0 ? {} : hold())
  if (message?.holder === TAB)
    await (needsUpload(message) ? uploadFileOf(message, signal) : deliver(message))
}

/** Takes a message one step further, and lets go of it. After a step that throws, the message waits for its retry. */
async function work(id: string, step: (signal: AbortSignal) => Promise<void>) {
  const changeHeld = (change: (message: OutboxMessage) => Partial<OutboxMessage>) => changeInOutbox(id, message => message.holder === TAB ? change(message) : {})
  const controller = new AbortController()
  running.set(id, controller)
  const renewal = setInterval(changeHeld, RENEW_INTERVAL, hold)
  const isDone = await step(controller.signal).then(() => true, (error: unknown) => {
    if (!(error instanceof CallFailed))
      console.error('A message was not sent:', error)
    return false
  })
  clearInterval(renewal)
  await changeHeld(({ failures }) => isDone
    ? { holder: undefined, notBefore: undefined }
    : { holder: undefined, notBefore: Date.now() + retryDelay(failures + 1), failures: failures + 1, failed: !isOffline() })
  running.delete(id)
  sendDue()
}

/** Adds a message to the outbox. With nothing to wait for, it leaves at once, held by this tab from the start. */
export function send(message: OutboxMessage) {
  if (message.medium || needsLookup(message) || waitingIn(message.place).length)
    return addToOutbox(message)
  const held = { ...message, ...hold(), tried: true }
  addToOutbox(held)
  void work(held.id, () => post(held))
}

/** Called once, when the app starts. */
export function startSending() {
  watch(outbox, sendDue, { immediate: true })
  watch(outbox, followFiles, { immediate: true })
  onReconnect(retryOutbox)
}
