import { watch } from 'vue'
import { core } from '@/core'
import { type ChatMessage, type MessageSpecial, kinds, voiceStates } from '@/core/chat'
import { isRecord } from '@/core/records'
import { useEvent } from '@/platform/events'
import { clampVoiceSecondsFromMs } from '@/utils/chat/voiceLimits'
import { type PostReply, applyOutcome, leftBehind, sendLetter, storedMessage, temporaryId } from './outbox'
import { postPlace, superfaceOf } from './previews'
import { type UnsentMessage, isUnsent, newestId } from './rows'
import type { PostApi, PostData } from './types'
import type { Messages } from './useMessages'

/** What a member says: a text, or a medium that is uploaded already. */
export interface Outgoing extends Partial<Pick<PostData, 'at' | 'quote' | 'vid' | 'yuyintime'>> {
  /** HTML text, or the stored path of the medium */
  message: string
  highmode: number
  /** the picture or recording that shows while the message is sent */
  preview?: string
  special?: MessageSpecial
}

export interface SendResult {
  reply?: PostReply
  /** the member has used up the messages of the day */
  limited: boolean
}

const limits = ['最多发言', '超出群发言次数', '发言次数已达上限']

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
    const { highmode, message, preview, quote = '', vid = 0, yuyintime = 0 } = content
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
      vid,
      yuyintime: clampVoiceSecondsFromMs(yuyintime),
      poster: '/static/images/poster.jpg',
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

  /** Sends a message; `row` is the one that shows it already, if there is one. */
  async function postchat(content: Outgoing, row?: ChatMessage): Promise<SendResult> {
    const { message, at = '', quote = '', vid = 0, highmode, yuyintime = 0 } = content
    if (!message) {
      core.toast(core.langs.msg_send_empty || '不能发送空白消息')
      return { limited: false }
    }
    const { dialogtype, exkey, cid } = chat.postdata
    const body: PostData = { message, at, vid, highmode, yuyintime, dialogtype, exkey, quote, cid }
    const { id } = row ?? posttemp(content)
    return postrow(id, 'message', { ...body })
  }

  /** Brings a row that is shown already to one of the conversation's routes. */
  async function postrow(id: ChatMessage['id'], route: keyof PostApi, body: Record<string, unknown>): Promise<SendResult> {
    const shown = findMessage(id)
    if (!shown)
      return { limited: false }
    // The answer may have been lost and not the message.
    const tried = isUnsent(shown) && !shown.unsent.refused
    const after = isUnsent(shown) ? shown.unsent.after : chat.inited ? chat.data.lastid : undefined
    const row: UnsentMessage = { ...shown, unsent: { route, body, after } }
    changeRows(rows => rows.map(other => other.id === id ? row : other))
    DialogCache()
    void GotoLastmsg(true)
    const reply = await send(row, tried)
    return { reply, limited: !!reply && !storedMessage(reply) && refuse(reply) }
  }

  const send = (row: UnsentMessage, tried = false) =>
    sendLetter({ uid: chat.owner, place: postPlace(chat), row, route: chat.postApi[row.unsent.route], tried })

  /** True when the member has reached a limit. */
  function refuse({ message }: PostReply): boolean {
    const details = isRecord(message) ? message : { message }
    const reason = typeof details.message === 'string' ? details.message : ''
    const limited = limits.some(limit => reason.includes(limit))
    if (limited || String(details.canpost) === '0') {
      chat.data.canpost = false
      chat.data.cantpostText = reason
    }
    core.toast(reason || '发送失败')
    return limited
  }

  /** Sends a failed message once more, as the newest one. */
  function resend(id: ChatMessage['id']) {
    const row = findMessage(id)
    if (!row || !isUnsent(row) || row.status !== -1)
      return
    const { route, body } = row.unsent
    const again = { ...row, status: 0, addtime: Math.floor(Date.now() / 1000) }
    changeRows(rows => [...rows.filter(other => other.id !== id), again])
    void postrow(id, route, body)
  }

  watch(() => chat.inited, () => leftBehind(chat.data.messages).forEach(row => void send(row, true)))

  useEvent('ChatMessageOutcome', (outcome) => {
    if (outcome.type !== chat.type || outcome.cid !== chat.chatid)
      return
    changeRows(rows => applyOutcome(rows, outcome))
    chat.data.lastid = Math.max(chat.data.lastid, newestId(chat.data.messages))
    DialogCache()
  })

  return { posttemp, postchat, postrow, resend }
}

export type Sending = ReturnType<typeof useSending>
