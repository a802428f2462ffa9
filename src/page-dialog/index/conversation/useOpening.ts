import { watch } from 'vue'
import { core } from '@/core'
import { type DialogType, conversationKey, isNotice } from '@/shared/chat'
import { toInteger } from '@/shared/values'
import { emit, on } from '@/platform/events'
import { closeCovered, onHide, onLoad, onMenuButton, onShow, onUnload, usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { qamsocket } from '@/qamsocket'
import { useRootStore } from '@/store/root'
import { ColorList } from '@/utils/colors'
import type { Conversation } from './useConversation'

const toolGrids: Record<string, number> = { normal: 1, wallet_notice: 3, task_notice: 4 }
const lightBars = ['white', 'yellow', 'gray']

/** From the page's query to the start of the conversation, and what the app is told when it closes. */
export function useOpening({ chat, isOwners, initData, editor, doAtUser }: Conversation) {
  const store = useRootStore()
  const { isOnTop, setTitleBarColor } = usePage()
  let stopWaiting: (() => void) | undefined
  /** whom the page that opened this one wants to mention */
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

  /** Messages of the open conversation make no sound. */
  function claim() {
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
    // After the draft, which stands in the editor by then.
    if (mentioned.uid)
      watch(editor, () => doAtUser(mentioned), { once: true })
  }

  // Another member may sign in at once: nothing of this one's stays on the screen.
  watch(isOwners, (isOpen, wasOpen) => {
    if (!wasOpen || isOpen)
      return
    if (isOnTop())
      core.back()
    else
      void closeCovered()
  }, { flush: 'sync' })

  onLoad((query) => {
    storage.remove('redirect_group_id')
    if (!readQuery(query)) {
      core.toast('无效的会话ID', 'back')
      return
    }
    claim()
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
    // A conversation that lay above this one has closed.
    claim()
  })
  onHide(() => { chat.inDialog = false })

  onUnload(() => {
    stopWaiting?.()
    store.chatinit({ cid: 0, type: 'normal' })
    qamsocket.ChatId = ''
    qamsocket.Playing = false
    leave()
  })

  /** The list shows the conversation as read up to here. */
  function leave() {
    const { type, chatid: cid, inited, readid: lastmid } = chat
    if (!inited || !isOwners())
      return
    if (type === 'wallet_notice' && lastmid)
      emit('WalletNoticeRead', { lastmid })
    if (lastmid)
      core.get('dialog/setread', { cid, dialogtype: type, lastmid }, { quiet: true }).catch(() => {})
    emit('DialogListNeedRefresh', { cid, type, lastmid })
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
