import { watch } from 'vue'
import { core } from '@/core'
import { emitInTabs, runInOneTab, runningInTabs } from '@/core/browserTabs'
import { shapeOf } from '@/core/shapes'
import { siteWords } from '@/core/siteTexts'
import { useEvent } from '@/platform/events'
import { newId } from '@/platform/newId'
import { onUnload } from '@/platform/pages'
import { type ChatMessage, type DialogType, type MessageSpecial, kinds, voiceStates } from '@/shared/chat'
import { blankMessage } from '@/shared/chat/blankMessage'
import { superfaceOf } from '@/shared/chat/previewText'
import { isRecord } from '@/shared/values'
import { clampVoiceSecondsFromMs } from '@/utils/chat/voiceLimits'
import type { PostApi, PostData, PostReply, Refusal } from './conversation.dto'
import { queueMediaMessages, resumeMessage } from './mediaOutbox'
import { type QueuedMessage, isPending, lockName, queueMessage, temporaryId, unfinishedMessages, untilSettled } from './outbox'
import { applyOutcome } from './outcomes'
import { isDailyLimit, refusalText, storedMessage } from './postReplies'
import { postPlace } from './previews'
import { type UnsentMessage, isUnsent, newestId, withUploadedFile } from './rows'
import { type MediaUpload, storeMediaFile } from './uploads'
import type { Messages } from './useMessages'

/** The content of a new message: a text, or a file that is already uploaded. */
interface Outgoing extends Partial<Pick<PostData, 'at' | 'quote' | 'quotemid' | 'vid' | 'yuyintime'>> {
  /** HTML text, or the path of the uploaded file */
  message: string
  highmode: number
  /** the local picture or recording to show while the message is being sent */
  preview?: string
  special?: MessageSpecial
  /** the preview picture of a video */
  poster?: string
}

/** A local picture, video or recording. */
interface OutgoingMedia extends Omit<Outgoing, 'message'> {
  file: Blob
  /** the file's local address */
  preview: string
  medium: MediaUpload
}

interface SendResult {
  reply?: PostReply
  /** the member has reached the daily limit of messages */
  limited: boolean
}

declare module '@/platform/events' {
  interface AppEvents {
    /** A message was handed to the outbox, perhaps in another tab. */
    ChatMessageSent: { type: DialogType, cid: number, row: UnsentMessage }
  }
}

const refusals = shapeOf<Refusal>()

function specialOf({ highmode, message, special }: Outgoing): MessageSpecial {
  if (special)
    return special
  const face = superfaceOf(message)
  if (face)
    return { type: 'superface', value: face }
  return { type: 'normal', value: highmode === kinds.voice ? voiceStates.played : '' }
}

/** Shows new messages immediately, sends them through the outbox, and marks the ones that fail. */
export function useSending({ chat, changeRows, findMessage, GotoLastmsg, DialogCache }: Messages) {
  /** Adds the temporary row that shows a message until the server has stored it. */
  function posttemp(content: Outgoing): ChatMessage {
    const { chatid, type, data } = chat
    const { uid, nickname = '', avatar } = core.userinfo
    const { highmode, message, preview, quote = '', quotemid, vid = 0, yuyintime = 0, poster = '/static/images/poster.jpg' } = content
    const recording = preview?.startsWith('wxvoice:') ? preview.slice('wxvoice:'.length) : ''
    const row = blankMessage({
      id: temporaryId(),
      uid,
      openid: uid,
      nickname,
      avatar: data.avatar || avatar,
      touid: type === 'normal' ? chatid : 0,
      gid: type === 'group' ? chatid : 0,
      highmode,
      message: recording ? '' : preview || message,
      mediaid: recording,
      special: specialOf(content),
      at: content.at ?? '',
      quote,
      quotemid,
      vid,
      yuyintime: clampVoiceSecondsFromMs(yuyintime),
      poster,
      status: 0,
      datetime: '刚刚',
      // The time of now: the row keeps its place below the last time line when the server has answered.
      addtime: Math.floor(Date.now() / 1000),
      cancel: 1,
    })
    changeRows(rows => [...rows, row])
    return row
  }

  function bodyOf({ message, at = '', quote = '', quotemid, vid = 0, highmode, yuyintime = 0 }: Outgoing): PostData {
    const { dialogtype, exkey, cid } = chat.postdata
    return { message, at, vid, highmode, yuyintime, dialogtype, exkey, quote, quotemid, cid }
  }

  /** Sends a message. `row` is given when a temporary row already shows it. */
  async function postchat(content: Outgoing, row?: ChatMessage): Promise<SendResult> {
    if (!content.message) {
      core.toast(siteWords('msg_send_empty', '不能发送空白消息'))
      return { limited: false }
    }
    const { id } = row ?? posttemp(content)
    return postrow(id, 'message', { ...bodyOf(content) })
  }

  /** Uploads local files and sends them as messages, in the given order. */
  async function postmedia(media: OutgoingMedia[]): Promise<SendResult[]> {
    const rows = media.flatMap((content) => {
      const { id } = posttemp({ ...content, message: '' })
      storeMediaFile(id, content.file)
      return prepareRow(id, { route: 'message', body: { ...bodyOf({ ...content, message: '' }) }, medium: content.medium }) ?? []
    })
    return sendAll(rows)
  }

  /** Sends the message of an existing row to one of the conversation's routes. */
  async function postrow(id: ChatMessage['id'], route: keyof PostApi, body: Record<string, unknown>, medium?: MediaUpload): Promise<SendResult> {
    const current = findMessage(id)
    // An earlier request may have reached the server although its reply was lost.
    const tried = !medium && !!current && isUnsent(current)
    const row = prepareRow(id, { route, body, medium })
    return (row && (await sendAll([row], tried))[0]) ?? { limited: false }
  }

  /** Adds the request to a row, so that the message can be sent now or later. */
  function prepareRow(id: ChatMessage['id'], unsent: UnsentMessage['unsent']): UnsentMessage | undefined {
    const current = findMessage(id)
    if (!current)
      return undefined
    const after = isUnsent(current) ? current.unsent.after : chat.inited ? chat.data.lastid : undefined
    const requestid = (isUnsent(current) && current.unsent.requestid) || newId()
    const row: UnsentMessage = { ...current, unsent: { ...unsent, after, requestid } }
    changeRows(rows => rows.map(other => other.id === id ? row : other))
    return row
  }

  function sendAll(rows: UnsentMessage[], tried = false): Promise<SendResult[]> {
    DialogCache()
    void GotoLastmsg(true)
    const sent = rows[0]?.unsent.medium ? queueMediaMessages(rows.map(queuedMessageOf)) : rows.map(row => queueMessage({ ...queuedMessageOf(row), tried }))
    return Promise.all(sent.map(async (answer, index) => {
      const row = rows[index]!
      void runInOneTab(lockName(row), () => untilSettled(row.id))
      emitInTabs('ChatMessageSent', { type: chat.type, cid: chat.chatid, row })
      const reply = await answer
      return { reply, limited: !!reply && !storedMessage(reply) && showRefusal(reply) }
    }))
  }

  const queuedMessageOf = (row: UnsentMessage): QueuedMessage =>
    ({ uid: chat.owner, place: postPlace(chat), row, route: chat.postApi[row.unsent.route] })

  /** Shows why the server refused a message. True when the member has reached the daily limit. */
  function showRefusal(reply: PostReply): boolean {
    const reason = refusalText(reply)
    const limited = isDailyLimit(reply)
    if (limited || (isRecord(reply.message) && refusals.take(reply.message).canpost === false)) {
      chat.data.canpost = false
      chat.data.cantpostText = reason
    }
    core.toast(reason || '发送失败')
    return limited
  }

  /** Sends a failed message again, and moves it to the end of the list. */
  async function resend(id: ChatMessage['id']) {
    const row = findMessage(id)
    if (!row || !isUnsent(row) || row.status !== -1)
      return
    const { route, body, medium } = row.unsent
    const again = { ...row, status: 0, addtime: Math.floor(Date.now() / 1000), unsent: { ...row.unsent, refused: undefined } }
    changeRows(rows => [...rows.filter(other => other.id !== id), again])
    // Another tab may still be sending the message.
    if (!isPending(id) && (await runningInTabs()).has(lockName(row)))
      await resume(again)
    else
      await postrow(id, route, body, medium)
  }

  let closed = false
  onUnload(() => { closed = true })

  /** Sends a message that an earlier run of the app left unsent, as soon as no other tab is sending it. */
  function resume({ id }: UnsentMessage) {
    return runInOneTab(lockName({ id }), async () => {
      const [row] = unfinishedMessages(chat.data.messages.filter(other => other.id === id))
      if (closed || !row)
        return
      changeRows(rows => rows.map(other => other.id === id ? { ...other, status: 0 } : other))
      await resumeMessage(queuedMessageOf(row))
    })
  }

  watch(() => chat.inited, () => unfinishedMessages(chat.data.messages).forEach(row => void resume(row)))

  useEvent('ChatMessageSent', async ({ type, cid, row }) => {
    if (type !== chat.type || cid !== chat.chatid || !unfinishedMessages([row]).length)
      return
    changeRows(rows => [...rows.filter(({ id }) => id !== row.id), row])
    void GotoLastmsg()
    DialogCache()
    // Without locks in the browser, both tabs would send the message.
    if ((await runningInTabs()).has(lockName(row)))
      void resume(row)
  })
  useEvent('ChatUploadProgress', ({ id, percent }) => {
    const row = findMessage(id)
    if (row?.special)
      row.special.progress = percent
  })
  useEvent('ChatFileUploaded', ({ id, body }) => changeRows(rows => withUploadedFile(rows, id, body)))

  useEvent('ChatMessageOutcome', (outcome) => {
    if (outcome.type !== chat.type || outcome.cid !== chat.chatid)
      return
    changeRows(rows => applyOutcome(rows, outcome))
    chat.data.lastid = Math.max(chat.data.lastid, newestId(chat.data.messages))
    DialogCache()
  })

  return { posttemp, postchat, postmedia, postrow, resend }
}

export type Sending = ReturnType<typeof useSending>
