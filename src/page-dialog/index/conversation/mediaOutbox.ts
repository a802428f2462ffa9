import { core } from '@/core'
import { emitInTabs } from '@/core/browserTabs'
import type { UploadResult } from '@/core/uploads.dto'
import { emit } from '@/platform/events'
import { type ChatMessage, conversationKey } from '@/shared/chat'
import { isOffline } from '@/utils/connection'
import type { PostReply } from './conversation.dto'
import { type QueuedMessage, cancelSending, queueMessage, untilSettled, uploading } from './outbox'
import { changeCachedRows, reportOutcome } from './outcomes'
import { type Attempts, onReconnect, retryDelay, shouldRetry } from './retries'
import { withUploadedFile } from './rows'
import { type MediaUpload, uploadMediaFile } from './uploads'

declare module '@/platform/events' {
  interface AppEvents {
    /** The file of a message is uploaded. Only the request with this body is left to send. */
    ChatFileUploaded: { id: ChatMessage['id'], body: Record<string, unknown> }
  }
}

/** Each ends the pause before an upload's next attempt. */
const pausedUploads = new Set<() => void>()

/**
 * Sends messages with files that were picked together. The files are uploaded in parallel; the messages join the queue
 * in the given order. Texts that are written meanwhile don't wait for the uploads.
 */
export function queueMediaMessages(messages: QueuedMessage[]): Promise<PostReply | undefined>[] {
  let previous: Promise<unknown> = Promise.resolve()
  return messages.map((message) => {
    const upload = uploadFileOf(message)
    const queued = previous.then(async () => {
      const uploaded = await upload
      // The promise is wrapped in an object, so that the next message only waits until this one is queued, not until it
      // is sent.
      return { reply: uploaded && uploading.has(uploaded.row.id) ? queueMessage(uploaded) : undefined }
    })
    previous = queued
    return queued.then(({ reply }) => reply)
  })
}

/** Sends a message that was left unsent. Resolves when this tab has stopped trying. */
export async function resumeMessage(message: QueuedMessage): Promise<void> {
  const again = { ...message, tried: true }
  void (message.row.unsent.medium ? queueMediaMessages([again])[0] : queueMessage(again))
  await untilSettled(message.row.id)
}

/** The message with the path of its uploaded file; undefined when the upload failed or was cancelled. */
async function uploadFileOf(message: QueuedMessage): Promise<QueuedMessage | undefined> {
  const { place, row } = message
  const { medium, ...unsent } = row.unsent
  cancelSending(row.id)
  uploading.set(row.id, conversationKey(place))
  const file = medium && await uploadWithRetries(message, medium)
  if (!uploading.has(row.id))
    return undefined
  if (!file) {
    cancelSending(row.id)
    reportOutcome({ ...place, id: row.id, refused: file === null })
    return undefined
  }
  const body = { ...unsent.body, message: file.path, vid: file.vid ?? 0 }
  emitInTabs('ChatFileUploaded', { id: row.id, body })
  changeCachedRows(place, row.id, rows => withUploadedFile(rows, row.id, body))
  return { ...message, row: { ...row, unsent: { ...unsent, body } } }
}

/** Undefined when the server couldn't be reached, null when the file can't be sent at all. */
async function uploadWithRetries({ uid, row, tried }: QueuedMessage, medium: MediaUpload): Promise<UploadResult | null | undefined> {
  const attempts: Attempts = { failures: 0 }
  while (uploading.has(row.id) && uid === core.userinfo.uid) {
    try {
      return await uploadMediaFile(row.id, medium, tried || attempts.failures > 0 || isOffline()) ?? null
    }
    catch {
      emit('ChatUploadProgress', { id: row.id, percent: 0 })
      if (!shouldRetry(attempts))
        break
      await pauseBeforeRetry(attempts)
    }
  }
  return undefined
}

function pauseBeforeRetry(attempts: Attempts): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(retry, retryDelay(attempts))
    pausedUploads.add(retry)
    function retry() {
      clearTimeout(timer)
      pausedUploads.delete(retry)
      resolve()
    }
  })
}

onReconnect(() => pausedUploads.forEach(retry => retry()))
