import { watch } from 'vue'
import { core } from '@/core'
import { emitInTabs } from '@/core/browserTabs'
import { INVITED_GROUP_KEY } from '@/core/storageKeys'
import { emit, on } from '@/platform/events'
import { closeCovered, onHide, onLoad, onMenuButton, onShow, onUnload, usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { qamsocket } from '@/qamsocket'
import { type DialogType, conversationKey, isNotice } from '@/shared/chat'
import { toInteger } from '@/shared/values'
import { useRootStore } from '@/store/root'
import { ColorList } from '@/theme/namedColors'
import type { Conversation } from './useConversation'

const toolGrids: Record<string, number> = { normal: 1, wallet_notice: 3, task_notice: 4 }
const lightBars = ['white', 'yellow', 'gray']

/** Opens the conversation that the page's query names, and reports its read state when the page closes. */
export function useOpening({ chat, isOwners, initData, editor, doAtUser }: Conversation) {
  const store = useRootStore()
  const { isOnTop, setTitleBarColor } = usePage()
  let stopWaiting: (() => void) | undefined
  /** the member to mention, from the page's query */
  let mentioned = { uid: 0, nickname: '' }

  /** False for a query that names no conversation. */
  function readQuery({ cid, type, exkey = '', mid, rid, title, atuid, atname = '' }: Record<string, string>): boolean {
    chat.type = (type || 'normal') as DialogType
    chat.chatid = isNotice(chat) ? 0 : toInteger(cid)
    chat.key = conversationKey({ type: chat.type, cid: chat.chatid })
    chat.dialogId = toolGrids[chat.type] ?? 2
    chat.locateRedpacketMid = toInteger(mid)
    chat.locateRedpacketRid = toInteger(rid)
    chat.data.title = title || chat.data.title
    mentioned = { uid: toInteger(atuid), nickname: atname }
    Object.assign(chat.postdata, { exkey, cid: chat.chatid, dialogtype: chat.type })
    return !!cid && (isNotice(chat) || chat.chatid > 0)
  }

  /** Registers the conversation as the open one, whose messages make no sound. */
  function markAsOpen() {
    store.chatinit({ cid: chat.chatid, type: chat.type })
    qamsocket.ChatId = chat.key
  }

  function colourTitleBar() {
    const name = (core.style.navbg ?? '').replace('gradual-', '').replace('bg-', '')
    const colour = ColorList[name]
    if (colour)
      setTitleBarColor(colour, lightBars.includes(name) ? '#333333' : '#ffffff')
  }

  function start() {
    chat.owner = core.userinfo.uid
    initData()
    // The editor is only ready after the draft was inserted, which the mention has to follow.
    if (mentioned.uid)
      watch(editor, () => doAtUser(mentioned), { once: true })
  }

  // Another member may sign in right away and must not see this conversation.
  watch(isOwners, (isOpen, wasOpen) => {
    if (!wasOpen || isOpen)
      return
    if (isOnTop())
      core.back()
    else
      void closeCovered()
  }, { flush: 'sync' })

  onLoad((query) => {
    storage.remove(INVITED_GROUP_KEY)
    if (!readQuery(query)) {
      core.toast('无效的会话ID', 'back')
      return
    }
    markAsOpen()
    colourTitleBar()
    if (core.inited)
      return start()
    stopWaiting = on('CoreInited', () => {
      stopWaiting?.()
      start()
    })
  })

  onShow(() => {
    chat.inDialog = true
    // Another conversation may have been open above this one.
    markAsOpen()
  })
  onHide(() => { chat.inDialog = false })

  onUnload(() => {
    stopWaiting?.()
    store.chatinit({ cid: 0, type: 'normal' })
    qamsocket.ChatId = ''
    qamsocket.Playing = false
    reportRead()
  })

  /** Marks the conversation as read up to here, on the server and in the list. */
  function reportRead() {
    const { type, chatid: cid, inited, readid: lastmid } = chat
    if (!inited || !isOwners())
      return
    if (type === 'wallet_notice' && lastmid)
      emit('WalletNoticeRead', { lastmid })
    if (lastmid)
      core.get('dialog/setread', { cid, dialogtype: type, lastmid }, { quiet: true }).catch(() => {})
    emitInTabs('DialogListNeedRefresh', { cid, type, lastmid })
  }

  onMenuButton(() => {
    const { type, chatid } = chat
    if (type === 'wallet_notice')
      core.navito('credit/index')
    else if (type === 'task_notice')
      core.navito('recommend/index')
    else if (type === 'normal')
      core.navito('member/index', { uid: chatid, fp: 'dialog' })
    else
      core.navito('group/detail', { gid: chatid, fp: 'dialog' })
  })
}
