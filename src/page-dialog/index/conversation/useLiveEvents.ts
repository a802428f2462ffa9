import { ref, watchEffect } from 'vue'
import { core } from '@/core'
import { kinds } from '@/shared/chat'
import { isRecalled } from '@/shared/chat/forwardRules'
import { useEvent } from '@/platform/events'
import { onShow, pageStack, usePage } from '@/platform/pages'
import { withSenderOf } from '@/qamsocket/contactExchange'
import { readCard } from '@/core/messageCards'
import { type LiveEvent, isHere } from './liveEvent'
import { emitDialogPostPreview } from './previews'
import { sameId } from './rows'
import type { Conversation } from './useConversation'

interface PageCommand {
  action: string
  data: unknown
}

declare module '@/platform/events' {
  interface AppEvents {
    /** Another page asks the conversation beneath it for something. */
    DialogPageEmit: PageCommand
  }
}

const typingTime = 3000
/** Until the pages above have slid away. */
const closingTime = 200

/** Follows what happens to the open conversation while its page is there. */
export function useLiveEvents({ chat, findMessage, changeRows, addMessages, DialogCache, dropCache, GetnewChat, doAtUser }: Conversation) {
  const { page, isOnTop, setTitle } = usePage()
  /** stands in the title bar while the peer types */
  const typingTitle = ref('')
  let typingTimer: ReturnType<typeof setTimeout> | undefined

  /** Hears the events of this conversation only. */
  function follow(event: `SR${string}`, handler: (event: LiveEvent) => void) {
    useEvent(event, (payload) => {
      if (isHere(chat, payload))
        handler(payload)
    })
  }

  function receive({ mid, raw }: LiveEvent) {
    if (!raw) {
      if (mid && !findMessage(mid))
        void GetnewChat(mid)
      return
    }
    typingTitle.value = ''
    addMessages([raw])
    emitDialogPostPreview(chat, raw)
  }

  function recall({ mid, spct = '' }: LiveEvent) {
    const message = findMessage(mid)
    if (message && !isRecalled(message)) {
      const isOwn = message.uid === chat.owner
      Object.assign(message, { highmode: kinds.system, message: spct })
      if (!isOwn || !message.special)
        message.special = { type: isOwn ? 'normal' : 'revoked_by_admin', value: '' }
    }
    DialogCache()
  }

  function replace({ mid, raw }: LiveEvent) {
    const old = findMessage(mid)
    if (!old || !raw)
      return
    const message = readCard(withSenderOf(old, raw))
    changeRows(rows => rows.map(row => row.id === old.id ? message : row))
    DialogCache()
  }

  function showTyping({ title }: LiveEvent) {
    if (typingTitle.value || !title || !chat.inDialog)
      return
    typingTitle.value = title
    clearTimeout(typingTimer)
    typingTimer = setTimeout(() => typingTitle.value = '', typingTime)
  }

  let isOver = false

  /** The conversation is no more, or no longer this member's. */
  function close({ ctypeid }: LiveEvent) {
    if (ctypeid !== chat.key || isOver)
      return
    isOver = true
    dropCache()
    if (isOnTop())
      core.back()
  }
  // It ended below another page.
  onShow(() => isOver && void core.back())

  function obey({ action, data }: PageCommand) {
    if (action === 'showModal')
      chat.showmodal = String(data)
    else if (action === 'atUser')
      mentionFromAbove(data as { uid: number, nickname: string })
  }

  /** A page above named somebody: the conversation comes to the top and mentions him. */
  function mentionFromAbove(member: { uid: number, nickname: string }) {
    const pages = pageStack.value
    const at = pages.findLastIndex(({ path }) => path === page.path)
    if (pages[at]?.id !== page.id)
      return
    const above = pages.length - 1 - at
    if (above)
      core.back(above)
    setTimeout(doAtUser, above ? closingTime : 0, member)
  }

  follow('SRdialog', receive)
  follow('SRcanclechat', recall)
  follow('SRupdatemessage', replace)
  follow('SRTyping', showTyping)
  useEvent('SRrmdialog', event => close(event as LiveEvent))
  useEvent('DialogPageEmit', obey)
  useEvent('ClearMessages', ({ type, chatid }) => {
    if (type !== chat.type || !sameId(chatid, chat.chatid))
      return
    chat.cleared = chat.data.lastid
    chat.data.firstid = 0
    changeRows(() => [])
    DialogCache()
  })
  useEvent('updateRemark', ({ uid, remark }) => {
    if (chat.type === 'normal' && sameId(uid, chat.chatid))
      chat.data.title = String(remark)
  })
  // The phone may have cut the connection while the app slept.
  useEvent('AppShow', () => {
    core.initsocket(core.userinfo.usersign, core.system.socket)
  })
  watchEffect(() => setTitle(typingTitle.value || chat.data.title))
}
