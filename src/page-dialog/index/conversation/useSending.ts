import { core } from '@/core'
import { type ChatMessage, type MessageSpecial, kinds, voiceStates } from '@/core/chat'
import type { ServerReply } from '@/core/replies'
import { isRecord } from '@/core/records'
import { useEvent } from '@/platform/events'
import { clampVoiceSecondsFromMs } from '@/utils/chat/voiceLimits'
import { type MessageOutcome, applyOutcome, arrive, inLine, setOut, temporaryId } from './outbox'
import { announcePost, previewText, superfaceOf } from './previews'
import { type UnsentMessage, isUnsent, newestId, sameId } from './rows'
import { SocketSend } from './socketFrames'
import type { ConversationRecord, PostApi, PostData } from './types'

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

interface PostReply extends ServerReply {
  status?: number
  socketdata?: { content: Record<string, unknown>, to: number | string }
  touid?: number | string
  socketurl?: string
}

interface Needs {
  GotoLastmsg: (force?: boolean) => void
  DialogCache: () => void
  /** A message got through: the draft of it is no longer needed. */
  keepDraft: () => void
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

/** The stored message, when the server took it. */
function storedMessage(reply: PostReply): ChatMessage | undefined {
  const taken = Number(reply.status) === 1 || core.isSuccess(reply)
  return taken && isRecord(reply.message) && reply.message.id ? reply.message as unknown as ChatMessage : undefined
}

/** Shows messages at once, brings them to the server in their order, and marks those that don't get through. */
export function useSending(chat: ConversationRecord, { GotoLastmsg, DialogCache, keepDraft }: Needs) {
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
    chat.data.messages = [...chat.data.messages, row]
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
  function postrow(id: ChatMessage['id'], route: keyof PostApi, body: Record<string, unknown>): Promise<SendResult> {
    const after = chat.inited ? chat.data.lastid : undefined
    const withBody = (row: ChatMessage): UnsentMessage =>
      ({ ...row, unsent: { route, body, after: isUnsent(row) ? row.unsent.after : after } })
    chat.data.messages = chat.data.messages.map(row => sameId(row.id, id) ? withBody(row) : row)
    setOut(id)
    DialogCache()
    GotoLastmsg(true)
    return inLine(chat.key, () => deliver(id, route, body))
  }

  async function deliver(id: ChatMessage['id'], route: keyof PostApi, body: Record<string, unknown>): Promise<SendResult> {
    const place = { type: chat.type, cid: chat.chatid, id }
    const reply = await core.post<PostReply>(chat.postApi[route], body).catch(() => undefined)
    const stored = reply && storedMessage(reply)
    arrive({ ...place, stored })
    if (!reply)
      return { limited: false }
    if (stored) {
      afterStored(reply, stored, body)
      return { reply, limited: false }
    }
    return { reply, limited: refuse(reply) }
  }

  function afterStored(reply: PostReply, stored: ChatMessage, body: Record<string, unknown>) {
    const { chatid, type } = chat
    keepDraft()
    if (body.message)
      announcePost(chat, previewText({ highmode: Number(body.highmode), message: String(body.message) }))
    if (reply.socketdata) {
      const { content, to } = reply.socketdata
      SocketSend(content, core.system.socket.type === 'tim' ? reply.touid ?? to : to, reply.socketurl, type === 'group')
    }
    if (type === 'normal')
      core.get('dialog/notice', { cid: chatid, type, mid: stored.id }, { quiet: true }).catch(() => {})
  }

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
    const row = chat.data.messages.find(message => sameId(message.id, id))
    if (!row || !isUnsent(row) || row.status !== -1)
      return
    const { route, body } = row.unsent
    const others = chat.data.messages.filter(message => message !== row)
    chat.data.messages = [...others, { ...row, status: 0, addtime: Math.floor(Date.now() / 1000) }]
    void postrow(id, route, body)
  }

  function showOutcome(outcome: MessageOutcome) {
    if (outcome.type !== chat.type || outcome.cid !== chat.chatid)
      return
    chat.data.messages = applyOutcome(chat.data.messages, outcome)
    chat.data.lastid = Math.max(chat.data.lastid, newestId(chat.data.messages))
    DialogCache()
  }
  useEvent('ChatMessageOutcome', showOutcome)

  return { posttemp, postchat, postrow, resend }
}
