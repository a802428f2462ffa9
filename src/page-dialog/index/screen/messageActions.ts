// @unocss-include: the icons are named here only
import { core } from '@/core'
import { type ChatMessage, kinds } from '@/core/chat'
import { htmlToPlainText } from '@/utils/chat/chatText'
import type { Conversation } from '../conversation/useConversation'
import { previewText } from '../conversation/previews'

interface MessageAction {
  name: string
  icon: string
  /** absent for what every message offers */
  fits?: (message: ChatMessage, conversation: Conversation) => boolean
  run: (message: ChatMessage, conversation: Conversation) => unknown
}

const isText = ({ highmode, special }: ChatMessage) =>
  (highmode === kinds.plain || highmode === kinds.text) && special.type === 'normal'

/** The menu of a held message, in this order. */
export const messageActions: MessageAction[] = [
  { name: '复制', icon: 'i-ri-file-copy-line', fits: isText, run: ({ message }) => core.copy(htmlToPlainText(message)) },
  { name: '回复', icon: 'i-ri-reply-line', run: reply },
]

function reply(message: ChatMessage, { chat, editor, doAtUser, GotoLastmsg }: Conversation) {
  if (message.status !== 1) {
    core.toast('不可回复该消息')
    return
  }
  const { nickname, special } = message
  chat.postdata.quote = `${nickname}：${(special.simpleContent || previewText(message)).replace(/[\r\n]+/g, '')}`
  editor.value?.focus()
  doAtUser(message)
  void GotoLastmsg(true)
}
