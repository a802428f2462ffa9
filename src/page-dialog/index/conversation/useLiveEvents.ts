import { ref, watchEffect } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { core } from '@/core'
import { dropConversation, markCleared, withRecalled } from '@/core/conversationCache'
import { readCard } from '@/core/messageCards'
import { useEvent } from '@/platform/events'
import { onShow, pageStack, usePage } from '@/platform/pages'
import { withSenderOf } from '@/qamsocket/contactExchange'
import { type LiveEvent, isAboutConversation } from './liveEvent'
import { emitDialogPostPreview } from './previews'
import { sameId } from './rows'
import type { Conversation } from './useConversation'

interface PageCommand {
  action: string
  data: unknown
}

declare module '@/platform/events' {
  interface AppEvents {
    /** A page above the conversation opens an overlay or inserts a mention in it. */
    DialogPageEmit: PageCommand
  }
}

/* Both in milliseconds. */
const TYPING_TITLE_TIME = 3000
/** the closing animation of the pages above */
const PAGE_CLOSING_TIME = 200

/** Applies socket events and events of other pages to the open conversation. */
export function useLiveEvents({ chat, findMessage, changeRows, addMessages, DialogCache, GetnewChat, doAtUser }: Conversation) {
  const { page, isOnTop, setTitle } = usePage()
  /** replaces the title while the peer is typing */
  const typingTitle = ref('')
  const typing = useDelay(() => typingTitle.value = '', TYPING_TITLE_TIME)

  /** Listens to an event, for this conversation only. */
  function listen(event: `SR${string}`, handler: (event: LiveEvent) => void) {
    useEvent(event, (payload) => {
      if (isAboutConversation(chat, payload))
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

  function recall({ mid, spct }: LiveEvent) {
    changeRows(rows => withRecalled(rows, mid, spct))
    DialogCache()
  }

  function replace({ mid, raw }: LiveEvent) {
    if (!raw)
      return
    changeRows(rows => rows.map(row => sameId(row.id, mid) ? readCard(withSenderOf(row, raw)) : row))
    DialogCache()
  }

  function showTyping({ title }: LiveEvent) {
    if (typingTitle.value || !title || !chat.inDialog)
      return
    typingTitle.value = title
    typing.restart()
  }

  let hasEnded = false

  /** The conversation was deleted, or the member was removed from it. */
  function close({ ctypeid }: LiveEvent) {
    if (ctypeid !== chat.key || hasEnded)
      return
    hasEnded = true
    dropConversation(chat.type, chat.chatid)
    if (isOnTop())
      core.back()
  }
  // A conversation that ended while another page covered it closes when it is shown again.
  onShow(() => hasEnded && void core.back())

  function handleCommand({ action, data }: PageCommand) {
    if (action === 'showModal')
      chat.showmodal = String(data)
    else if (action === 'atUser')
      mentionFromAbove(data as { uid: number, nickname: string })
  }

  /** Closes the pages above the conversation and inserts the mention that one of them has asked for. */
  function mentionFromAbove(member: { uid: number, nickname: string }) {
    const pages = pageStack.value
    const at = pages.findLastIndex(({ path }) => path === page.path)
    if (pages[at]?.id !== page.id)
      return
    const above = pages.length - 1 - at
    if (above)
      core.back(above)
    setTimeout(doAtUser, above ? PAGE_CLOSING_TIME : 0, member)
  }

  listen('SRdialog', receive)
  listen('SRcanclechat', recall)
  listen('SRupdatemessage', replace)
  listen('SRTyping', showTyping)
  useEvent('SRrmdialog', event => close(event as LiveEvent))
  useEvent('DialogPageEmit', handleCommand)
  useEvent('ClearMessages', ({ type, chatid }) => {
    if (type !== chat.type || !sameId(chatid, chat.chatid))
      return
    // The copy, from which the mark was taken, may have been thrown away.
    markCleared(chat.type, chat.chatid, { lastid: chat.data.lastid, message: chat.data.messages })
    chat.data.firstid = 0
    changeRows(() => [])
    DialogCache()
  })
  useEvent('updateRemark', ({ uid, remark }) => {
    if (chat.type === 'normal' && sameId(uid, chat.chatid))
      chat.data.title = String(remark)
  })
  // The phone may have closed the connection while the app was in the background.
  useEvent('AppShow', () => {
    core.initsocket(core.userinfo.usersign, core.system.socket)
  })
  watchEffect(() => setTitle(typingTitle.value || chat.data.title))
}
