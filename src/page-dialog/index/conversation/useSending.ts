import { watch } from 'vue'
import { core } from '@/core'
import { type ChatMessage, type MessageSpecial, kinds, voiceStates } from '@/shared/chat'
import { shapeOf } from '@/core/shapes'
import { siteWords } from '@/core/siteTexts'
import { emitInTabs, inOneTab, tabWork } from '@/core/tabs'
import { isRecord } from '@/shared/values'
import { useEvent } from '@/platform/events'
import { newId } from '@/platform/newId'
import { onUnload } from '@/platform/pages'
import { clampVoiceSecondsFromMs } from '@/utils/chat/voiceLimits'
import { superfaceOf } from '@/shared/chat/previewText'
import { type Letter, applyOutcome, isLimit, isWaiting, leftBehind, lockOf, refusalText, sendLetter, sendParcels, storedMessage, temporaryId, whenOver } from './outbox'
import { postPlace } from './previews'
import type { PostApi, PostData, PostReply, Refusal } from './conversation.dto'
import { type UnsentMessage, isUnsent, newestId, withStoredMedium } from './rows'
import { type Medium, holdMedium } from './uploads'
import type { Messages } from './useMessages'

/** What a member says: a text, or a medium that is uploaded already. */
export interface Outgoing extends Partial<Pick<PostData, 'at' | 'quote' | 'quotemid' | 'vid' | 'yuyintime'>> {
  /** HTML text, or the stored path of the medium */
  message: string
  highmode: number
  /** the picture or recording that shows while the message is sent */
  preview?: string
  special?: MessageSpecial
  /** the picture of a video */
  poster?: string
}

/** A picture, video or recording of this phone. */
interface OutgoingMedium extends Omit<Outgoing, 'message'> {
  file: Blob
  /** the file's address on this phone */
  preview: string
  medium: Medium
}

interface SendResult {
  reply?: PostReply
  /** the member has used up the messages of the day */
  limited: boolean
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

/** Shows messages at once, hands them to the outbox, and marks those that don't get through. */
export function useSending({ chat, changeRows, findMessage, GotoLastmsg, DialogCache }: Messages) {
  /** The row that shows a message until the server has stored it. */
  function posttemp(content: Outgoing): ChatMessage {
    const { chatid, type, data } = chat
    const { uid, nickname = '', avatar } = core.userinfo
    const { highmode, message, preview, quote = '', quotemid, vid = 0, yuyintime = 0, poster = '/static/images/poster.jpg' } = content
    const recording = preview?.startsWith('wxvoice:') ? preview.slice('wxvoice:'.length) : ''
    const row: ChatMessage = {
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
      isread: 0,
      cancel: 1,
      url: '',
    }
    changeRows(rows => [...rows, row])
    return row
  }

  function bodyOf({ message, at = '', quote = '', quotemid, vid = 0, highmode, yuyintime = 0 }: Outgoing): PostData {
    const { dialogtype, exkey, cid } = chat.postdata
    return { message, at, vid, highmode, yuyintime, dialogtype, exkey, quote, quotemid, cid }
  }

  /** Sends a message; `row` is the one that shows it already, if there is one. */
  async function postchat(content: Outgoing, row?: ChatMessage): Promise<SendResult> {
    if (!content.message) {
      core.toast(siteWords('msg_send_empty', '不能发送空白消息'))
      return { limited: false }
    }
    const { id } = row ?? posttemp(content)
    return postrow(id, 'message', { ...bodyOf(content) })
  }

  /** Shows what the member has picked or recorded, and sends it in this order. */
  async function postmedia(media: OutgoingMedium[]): Promise<SendResult[]> {
    const rows = media.flatMap((content) => {
      const { id } = posttemp({ ...content, message: '' })
      holdMedium(id, content.file)
      return pack(id, { route: 'message', body: { ...bodyOf({ ...content, message: '' }) }, medium: content.medium }) ?? []
    })
    return sendAll(rows)
  }

  /** Brings a row that is shown already to one of the conversation's routes. */
  async function postrow(id: ChatMessage['id'], route: keyof PostApi, body: Record<string, unknown>, medium?: Medium): Promise<SendResult> {
    const shown = findMessage(id)
    // The answer may have been lost and not the message.
    const tried = !medium && !!shown && isUnsent(shown)
    const row = pack(id, { route, body, medium })
    return (row && (await sendAll([row], tried))[0]) ?? { limited: false }
  }

  /** Puts into a row what is needed to send it, now or later. */
  function pack(id: ChatMessage['id'], unsent: UnsentMessage['unsent']): UnsentMessage | undefined {
    const shown = findMessage(id)
    if (!shown)
      return undefined
    const after = isUnsent(shown) ? shown.unsent.after : chat.inited ? chat.data.lastid : undefined
    const requestid = (isUnsent(shown) && shown.unsent.requestid) || newId()
    const row: UnsentMessage = { ...shown, unsent: { ...unsent, after, requestid } }
    changeRows(rows => rows.map(other => other.id === id ? row : other))
    return row
  }

  function sendAll(rows: UnsentMessage[], tried = false): Promise<SendResult[]> {
    DialogCache()
    void GotoLastmsg(true)
    const sent = rows[0]?.unsent.medium ? sendParcels(rows.map(letterOf)) : rows.map(row => sendLetter({ ...letterOf(row), tried }))
    return Promise.all(sent.map(async (answer, index) => {
      const row = rows[index]!
      void inOneTab(lockOf(row), () => whenOver(row.id))
      emitInTabs('ChatMessageSent', { type: chat.type, cid: chat.chatid, row })
      const reply = await answer
      return { reply, limited: !!reply && !storedMessage(reply) && refuse(reply) }
    }))
  }

  const letterOf = (row: UnsentMessage): Letter =>
    ({ uid: chat.owner, place: postPlace(chat), row, route: chat.postApi[row.unsent.route] })

  /** True when the member has reached a limit. */
  function refuse(reply: PostReply): boolean {
    const reason = refusalText(reply)
    const limited = isLimit(reply)
    if (limited || (isRecord(reply.message) && refusals.take(reply.message).canpost === false)) {
      chat.data.canpost = false
      chat.data.cantpostText = reason
    }
    core.toast(reason || '发送失败')
    return limited
  }

  /** Sends a failed message once more, as the newest one. */
  async function resend(id: ChatMessage['id']) {
    const row = findMessage(id)
    if (!row || !isUnsent(row) || row.status !== -1)
      return
    const { route, body, medium } = row.unsent
    const again = { ...row, status: 0, addtime: Math.floor(Date.now() / 1000), unsent: { ...row.unsent, refused: undefined } }
    changeRows(rows => [...rows.filter(other => other.id !== id), again])
    // Another tab may still be trying to.
    if (!isWaiting(id) && (await tabWork()).has(lockOf(row)))
      await resume(again)
    else
      await postrow(id, route, body, medium)
  }

  let closed = false
  onUnload(() => { closed = true })

  /** Goes on with what an earlier run of the app has begun, once no other tab sends it. */
  function resume({ id }: UnsentMessage) {
    return inOneTab(lockOf({ id }), async () => {
      const [row] = leftBehind(chat.data.messages.filter(other => other.id === id))
      if (closed || !row)
        return
      const letter = { ...letterOf(row), tried: true }
      changeRows(rows => rows.map(other => other.id === id ? { ...other, status: 0 } : other))
      void (row.unsent.medium ? sendParcels([letter])[0] : sendLetter(letter))
      await whenOver(id)
    })
  }

  watch(() => chat.inited, () => leftBehind(chat.data.messages).forEach(row => void resume(row)))

  useEvent('ChatMessageSent', async ({ type, cid, row }) => {
    if (type !== chat.type || cid !== chat.chatid || !leftBehind([row]).length)
      return
    changeRows(rows => [...rows.filter(({ id }) => id !== row.id), row])
    void GotoLastmsg()
    DialogCache()
    // Where browsers have no locks, this one would send it at once as well.
    if ((await tabWork()).has(lockOf(row)))
      void resume(row)
  })
  useEvent('ChatUploadProgress', ({ id, percent }) => {
    const row = findMessage(id)
    if (row?.special)
      row.special.progress = percent
  })
  useEvent('ChatMediumStored', ({ id, body }) => changeRows(rows => withStoredMedium(rows, id, body)))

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
