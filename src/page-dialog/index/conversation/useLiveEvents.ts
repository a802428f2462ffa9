import { ref } from 'vue'
import { core } from '@/core'
import { type ChatMessage, kinds } from '@/core/chat'
import { useEvent } from '@/platform/events'
import { pageStack, usePage } from '@/platform/pages'
import { withSenderOf } from '@/qamsocket/contactExchange'
import { readCard } from './cards'
import { emitDialogPostPreview } from './previews'
import { sameId, storedId } from './rows'
import type { ConversationRecord } from './types'

/** Any event of the socket that names a conversation, in the words of its type. */
interface LiveEvent {
  dialogid?: number | string
  chatid?: number | string
  dialogtype?: string
  /** type and id of the conversation */
  ctypeid?: string
  mid?: number | string
  raw?: ChatMessage
  spct?: string
  title?: string
}

interface PageCommand {
  action: string
  data: unknown
}

declare module '@/platform/events' {
  interface AppEvents {
    /** Another page asks the conversation beneath it for something. */
    DialogPageEmit: PageCommand
    /** The history of a conversation was deleted. */
    ClearMessages: { type: string, chatid: number | string }
  }
}

interface Needs {
  addMessages: (messages: ChatMessage[]) => void
  DialogLoad: () => unknown
  DialogCache: () => void
  dropCache: () => void
  doSetReader: (lastmid: number, firstmid?: number) => void
  countReader: (mid: number | string) => void
  doAtUser: (member: { uid: number, nickname: string }) => void
}

const typingTime = 3000
/** Until the pages above have slid away. */
const closingTime = 200
const recalled = ['revoked', 'revoked_by_admin']

/** Follows what happens to the open conversation while its page is there. */
export function useLiveEvents(chat: ConversationRecord, needs: Needs) {
  const { addMessages, DialogLoad, DialogCache, dropCache, doSetReader, countReader } = needs
  const { page, isOnTop } = usePage()
  /** stands in the title bar while the peer types */
  const typingTitle = ref('')
  let typingTimer: ReturnType<typeof setTimeout> | undefined

  const isHere = ({ dialogid, chatid, dialogtype }: LiveEvent) =>
    sameId(dialogid ?? chatid, chat.chatid) && dialogtype === chat.type
  const find = (mid: unknown) => chat.data.messages.findIndex(message => sameId(message.id, mid))

  /** Hears the events of this conversation only. */
  function follow(event: `SR${string}`, handler: (event: LiveEvent) => void) {
    useEvent(event, (payload) => {
      if (isHere(payload as LiveEvent))
        handler(payload as LiveEvent)
    })
  }

  function receive({ mid, raw }: LiveEvent) {
    const { lastid } = chat.data
    if (!raw) {
      if (mid && find(mid) < 0)
        void GetnewChat(mid)
      return
    }
    typingTitle.value = ''
    addMessages([raw])
    doSetReader(storedId(raw), lastid)
    emitDialogPostPreview(chat, raw)
  }

  /** Fetches one message and adds it; the server counts it as read. */
  async function GetnewChat(mid: number | string) {
    const { chatid, type } = chat
    const reply = await core.post('dialog/getnewchat', { mid, cid: chatid, setread: 1, dialogtype: type }).catch(() => undefined)
    if (!core.isSuccess(reply)) {
      core.report(reply)
      return
    }
    const message = reply.message as ChatMessage
    addMessages([message])
    emitDialogPostPreview(chat, message)
  }

  function recall({ mid, spct = '' }: LiveEvent) {
    const message = chat.data.messages[find(mid)]
    if (message && !(message.highmode === kinds.system && recalled.includes(message.special?.type))) {
      const isOwn = message.uid === core.userinfo.uid
      Object.assign(message, { highmode: kinds.system, message: spct })
      if (!isOwn || !message.special)
        message.special = { type: isOwn ? 'normal' : 'revoked_by_admin', value: '' }
    }
    DialogCache()
  }

  function replace({ mid, raw }: LiveEvent) {
    const old = chat.data.messages[find(mid)]
    if (!old || !raw)
      return
    const message = readCard(withSenderOf(old, raw))
    chat.data.messages = chat.data.messages.map(row => row === old ? message : row)
    DialogCache()
  }

  function showTyping({ title }: LiveEvent) {
    if (typingTitle.value || !title || !chat.inDialog)
      return
    typingTitle.value = title
    clearTimeout(typingTimer)
    typingTimer = setTimeout(() => typingTitle.value = '', typingTime)
  }

  /** The conversation is no more, or no longer this member's. */
  function close({ ctypeid }: LiveEvent) {
    if (ctypeid !== chat.key)
      return
    dropCache()
    if (isOnTop())
      core.back()
  }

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
    setTimeout(needs.doAtUser, above ? closingTime : 0, member)
  }

  follow('SRdialog', receive)
  follow('SRcanclechat', recall)
  follow('SRupdatemessage', replace)
  follow('SRTyping', showTyping)
  follow('SRsetread', ({ mid = 0 }) => {
    countReader(mid)
    DialogCache()
  })
  useEvent('SRrmdialog', event => close(event as LiveEvent))
  useEvent('SRredialog', () => DialogLoad())
  useEvent('DialogPageEmit', obey)
  useEvent('ClearMessages', ({ type, chatid }) => {
    if (type === chat.type && sameId(chatid, chat.chatid))
      chat.data.messages = []
  })
  useEvent('updateRemark', ({ uid, remark }) => {
    if (chat.type === 'normal' && sameId(uid, chat.chatid))
      chat.data.title = String(remark)
  })
  // The phone may have cut the connection while the app slept.
  useEvent('AppShow', () => {
    core.initsocket(core.userinfo.usersign, core.system.socket)
  })

  return { typingTitle, GetnewChat }
}
