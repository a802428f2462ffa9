// @unocss-include: the icons are named here only
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { type ChatMessage, isPlain, kinds } from '@/shared/chat'
import { htmlToPlainText } from '@/shared/chat/chatText'
import { previewText } from '@/shared/chat/previewText'
import { cancelMessage, recallModeOf } from '../conversation/recalling'
import { storedId } from '../conversation/rows'
import type { Conversation } from '../conversation/useConversation'
import { isMultiSelectAllowed } from '../selection/useMultiSelect'

/**
 * An entry of the menu. `fits` decides whether it is offered for a message, and `run` gets the
 * same two arguments when it is tapped.
 */
interface MessageAction {
  name: string
  icon: string
  /** absent for actions of every message */
  fits?: (message: ChatMessage, conversation: Conversation) => boolean
  /** the menu stays open */
  stays?: boolean
  run: (message: ChatMessage, conversation: Conversation) => unknown
}

/**
 * The text is converted before the check, so a message whose HTML contains no text isn't offered
 * for copying.
 */
const hasText = (message: ChatMessage) =>
  (message.highmode === kinds.plain || message.highmode === kinds.text) && isPlain(message) && htmlToPlainText(message.message) !== ''
const isStored = (message: ChatMessage) => storedId(message) > 0
/**
 * Used with opposite results by the entries for recalling and deleting, so a message offers one or
 * the other, but not both.
 */
const isRecallable = (message: ChatMessage, { chat }: Conversation) => !!recallModeOf(message, chat)

/** The menu that a long press on a message opens, in this order. */
export const messageActions: MessageAction[] = [
  { name: '复制', icon: 'i-ri-file-copy-line', fits: hasText, stays: true, run: ({ message }) => core.copy(htmlToPlainText(message)) },
  { name: '撤回', icon: 'i-ri-arrow-go-back-line', fits: isRecallable, run: recall },
  { name: '删除', icon: 'i-ri-delete-bin-line', fits: (message, conversation) => !isRecallable(message, conversation), run: remove },
  {
    name: '转发',
    icon: 'i-ri-share-forward-line',
    // `disableShare` lists values of `highmode`, so forwarding is switched off by kind of message
    // and not for single messages.
    fits: (message, { chat }) => isStored(message) && !chat.data.disableShare.includes(message.highmode),
    run: ({ id, special }) => core.navito('dialog/share', { mid: id, spct: special.simpleContent || '聊天记录' }),
  },
  { name: '收藏', icon: 'i-ri-star-line', fits: isStored, run: collect },
  { name: '回复', icon: 'i-ri-reply-line', run: reply },
  {
    name: '投诉',
    icon: 'i-ri-alarm-warning-line',
    // Members can't report their own messages, and `isreport` switches the entry off for the whole
    // conversation.
    fits: (message, { chat }) => isStored(message) && message.uid !== chat.owner && !!chat.data.isreport,
    run: ({ id }) => core.navito('report/index', { id, type: 'message' }),
  },
  {
    name: '多选',
    icon: 'i-ri-list-check-2',
    fits: (message, { chat }) => isMultiSelectAllowed(message, chat),
    run: (message, { doEnterMultiSelect }) => doEnterMultiSelect(message),
  },
]

/**
 * Determines the mode before the question, so that the time spent in the dialog doesn't change it.
 * The fallback keeps the request a recall even if no mode applies any more.
 */
async function recall(message: ChatMessage, conversation: Conversation) {
  // If the time limit has passed while the menu was open, the server refuses.
  const mode = recallModeOf(message, conversation.chat) ?? 'self'
  if (await core.confirm('确定从当前会话撤回该消息？', '撤回消息'))
    await cancelMessage(conversation, message, mode)
}

/**
 * Uses the same call as `recall`, but the missing mode makes it a deletion.
 */
async function remove(message: ChatMessage, conversation: Conversation) {
  if (await core.confirm('确定从当前会话删除该消息？', '删除消息'))
    await cancelMessage(conversation, message)
}

async function collect({ id }: ChatMessage) {
  const { message, redirect, type } = await core.post<ServerReply>('dialog/collect', { docollect: 'true', mid: id, name: '' })
  core.toast(String(message ?? ''), redirect, type)
}

/**
 * Offered for every message, so the status is checked here. The quote becomes a single line: the
 * text "a", a line break and "b" by the nickname N gives "N：ab". The id is kept next to it in
 * `postdata`, so both have to be changed together.
 */
function reply(message: ChatMessage, { chat, editor, doAtUser, GotoLastmsg }: Conversation) {
  if (message.status !== 1) {
    core.toast('不可回复该消息')
    return
  }
  const { nickname, special } = message
  chat.postdata.quote = `${nickname}：${(special.simpleContent || previewText(message)).replace(/[\r\n]+/g, '')}`
  chat.postdata.quotemid = storedId(message)
  editor.value?.focus()
  doAtUser(message)
  void GotoLastmsg(true)
}
