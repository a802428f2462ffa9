import { core } from '@/core'
import { type MediaUpload, type OutboxMessage, changeInOutbox, nextWritingTime } from '@/core/outbox'
import { shapeOf } from '@/core/shapes'
import { siteWords } from '@/core/siteTexts'
import { useEvent } from '@/platform/events'
import { usePage } from '@/platform/pages'
import { type ChatMessage, type MessageSpecial, kinds, voiceStates } from '@/shared/chat'
import { blankMessage } from '@/shared/chat/blankMessage'
import { superfaceOf } from '@/shared/chat/previewText'
import { isRecord } from '@/shared/values'
import { clampVoiceSecondsFromMs } from '@/utils/chat/voiceLimits'
import { isOffline } from '@/utils/connection'
import type { PostApi, PostData, Refusal } from './conversation.dto'
import { send } from './outbox'
import { isDailyLimit, refusalText } from './postReplies'
import { postPlace } from './previews'
import { temporaryId } from './rows'
import { type LocalFiles, keepFiles, localFiles } from './uploads'
import type { Messages } from './useMessages'

/** The content of a new message: a text, or a file that is already uploaded. */
interface Outgoing extends Partial<Pick<PostData, 'at' | 'quote' | 'quotemid' | 'yuyintime'>> {
  /** HTML text, or the path of the uploaded file */
  message: string
  highmode: number
  /** the address of the uploaded picture, to show while the message is being sent */
  preview?: string
  special?: MessageSpecial
}

/** A local picture, video or recording. */
interface OutgoingMedia extends Omit<Outgoing, 'message' | 'preview'> {
  files: LocalFiles
  medium: MediaUpload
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

/** Puts new messages into the outbox, from which the page shows them and the sender sends them. */
export function useSending({ chat, isOwners, GotoLastmsg }: Messages) {
  const { page } = usePage()

  /** The temporary row that shows a message until the server has stored it. */
  function posttemp(content: Outgoing) {
    const { chatid, type, data } = chat
    const { uid, nickname = '', avatar } = core.userinfo
    const { highmode, message, preview, at = '', quote = '', quotemid, yuyintime = 0 } = content
    return blankMessage({
      id: temporaryId(),
      uid,
      openid: uid,
      nickname,
      avatar: data.avatar || avatar,
      touid: type === 'normal' ? chatid : 0,
      gid: type === 'group' ? chatid : 0,
      highmode,
      message: preview || message,
      special: specialOf(content),
      at,
      quote,
      quotemid,
      yuyintime: clampVoiceSecondsFromMs(yuyintime),
      poster: '/static/images/poster.jpg',
      status: 0,
      datetime: '刚刚',
      cancel: 1,
    })
  }

  function bodyOf({ message, at = '', quote = '', quotemid, highmode, yuyintime = 0 }: Outgoing) {
    const { dialogtype, exkey, cid } = chat.postdata
    return { message, at, vid: 0, highmode, yuyintime, dialogtype, exkey, quote, quotemid, cid } satisfies PostData
  }

  /** What the outbox notes about the moment in which a message is written. */
  const writtenNow = () => ({ writtenAt: nextWritingTime(), after: chat.data.lastid, outdated: !chat.isCurrent || isOffline(), attempts: 0, failures: 0 })

  /** False for visitors, who are asked to sign in, until it is known who has opened the page, and after a sign-out. */
  function maySend(): boolean {
    if (!chat.owner && core.inited)
      core.toast('请先登录', 'login')
    return isOwners()
  }

  /** Sends a message to one of the conversation's routes. Gives whether it may be sent, as `postchat` does. */
  function postrow(row: ChatMessage, route: keyof PostApi, body: Record<string, unknown>, medium?: MediaUpload): boolean {
    if (!maySend())
      return false
    send({ id: row.id as OutboxMessage['id'], uid: chat.owner, place: postPlace(chat), row, route: chat.postApi[route], body, medium, ...writtenNow() })
    void GotoLastmsg(true)
    return true
  }

  function postchat(content: Outgoing): boolean {
    if (content.message)
      return postrow(posttemp(content), 'message', bodyOf(content))
    core.toast(siteWords('msg_send_empty', '不能发送空白消息'))
    return false
  }

  /** Sends a local file, which is uploaded first. */
  function postmedia({ files, medium, ...media }: OutgoingMedia) {
    if (!maySend())
      return
    const content = { ...media, message: '' }
    const row = posttemp(content)
    keepFiles(String(row.id), { ...files, page: page.id })
    postrow(row, 'message', bodyOf(content), medium)
  }

  /** Tries a failed message at once. One that was given up goes behind the others, as if it was written now. */
  function resend(id: ChatMessage['id']) {
    const now = writtenNow()
    const files = localFiles.get(String(id))
    // The page that has sent them first may be closed.
    if (files)
      files.page = page.id
    void changeInOutbox(String(id), ({ stopped, tried, after, holder }) => ({
      ...stopped && { ...now, stopped: false, ...tried && { after } },
      ...!holder && { notBefore: undefined },
      failed: false,
    }))
  }

  useEvent('ChatMessageRefused', ({ key, reply }) => {
    if (key === chat.key && (isDailyLimit(reply) || (isRecord(reply.message) && refusals.take(reply.message).canpost === false))) {
      chat.data.canpost = false
      chat.data.cantpostText = refusalText(reply)
    }
  })

  return { posttemp, postchat, postmedia, postrow, resend }
}

export type Sending = ReturnType<typeof useSending>
