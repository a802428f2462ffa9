import type { Ref } from 'vue'
import { core } from '@/core'
import { markOf, markPendingConversationRead, pendingConversationContext, reachesMessage, removePendingConversationByKey } from '@/core/pendingConversations'
import { useEvent } from '@/platform/events'
import { qamsocket, type DialogEvent } from '@/qamsocket'
import { type DialogRow, conversationKey, kinds } from '@/shared/chat'
import { resolveMessagePreviewRed } from '@/utils/chat/redpacketPreview'
import type { HomeRecord } from './conversations.dto'
import type { DialogPost } from './events'
import { formatMessagePreview } from './messagePreview'
import { keepMutedKey } from './mutedKeys'
import { changedRow, lastId, newRow } from './rows'
import type { Rows } from './useRows'

const now = () => Math.floor(Date.now() / 1000)

/** The changes that a message makes to its row. */
function lastMessage(news: Partial<DialogPost>, type: string, sender: string): Partial<DialogRow> {
  const message = formatMessagePreview(news.spct, core.userinfo.uid)
  return {
    message,
    messagePreviewRed: resolveMessagePreviewRed(news, message),
    nicknametext: type === 'normal' || !sender || news.raw?.highmode === kinds.system ? '' : `${sender}：`,
    datetime: '刚刚',
    addtime: now(),
  }
}

interface Listeners {
  /** called after each message from others, even if it changes no row */
  heard: () => void
  /** called after each message that the member has sent */
  posted: () => void
  /** called if only the server can tell how much of a conversation is still unread */
  doubted: () => void
}

/** Updates the rows and the counts of the home page on events of the socket and of other pages. */
export function useLiveRows<T extends HomeRecord>(list: Rows, data: Ref<T>, { heard, posted, doubted }: Listeners): void {
  function receive(event: DialogEvent) {
    const { dialogtype: type, dialogid: cid, title, nickname = '', url } = event
    const key = conversationKey({ type, cid })
    const known = list.find(key)
    // After being offline, the phone may receive messages that the fetched list already includes.
    if (known && reachesMessage(known, markOf(event).mid))
      return
    const row = known ?? newRow(type, cid)
    const avatar = type === 'group' ? event.cover : event.avatar
    list.moveUp(changedRow(row, {
      ...lastMessage(event, type, nickname),
      // Announced calls have no title, so keep that of a known row.
      title: title || row.title || nickname,
      avatar: avatar || row.avatar,
      noread: row.noread + 1,
      ...(!known && { url: url || row.url, is_s: event.is_s ?? 0, is_operator: event.is_operator ?? 0 }),
    }, event.__pendingConversationRecord?.entry ?? undefined))
  }

  useEvent('SRdialog', (event) => {
    const key = conversationKey({ type: event.dialogtype, cid: event.dialogid })
    // The chat page handles messages of the open conversation.
    if (!event.__pendingConversationRecord?.duplicate && key !== qamsocket.ChatId)
      list.changeOnce(() => receive(event), key, markOf(event))
    heard()
  })

  useEvent('DialogPost', (post) => {
    const { type, cid, title, avatar, raw } = post
    const key = conversationKey(post)
    const place = () => {
      const row = list.find(key) ?? { ...newRow(type, cid), title, avatar, is_s: post.is_s ?? 0, is_operator: post.is_operator ?? 0 }
      // The open chat also reports messages of others.
      const sender = raw?.uid && raw.uid !== core.userinfo.uid ? raw.nickname ?? '' : '我'
      list.moveUp(changedRow(row, { ...lastMessage(post, type, sender), noread: 0 }))
    }
    list.change(place, key, markOf({ addtime: now(), ...post }))
    posted()
  })

  useEvent('SRrmdialog', ({ ctypeid }) => {
    removePendingConversationByKey(pendingConversationContext(), ctypeid)
    list.changeOnce(() => list.remove(ctypeid))
  })

  function markRead({ type, cid }: { type: string, cid: number | string }) {
    markPendingConversationRead(pendingConversationContext(), type, cid)
    list.update(conversationKey({ type, cid }), { noread: 0 })
  }

  useEvent('DialogLaunch', markRead)

  useEvent('DialogRead', (reading) => {
    const key = conversationKey(reading)
    if (key === qamsocket.ChatId)
      return
    list.change(() => {
      const row = list.find(key)
      if (!row?.noread)
        return
      // What came after the reading still counts.
      if (lastId(row) <= reading.lastmid)
        markRead(reading)
      else
        doubted()
    })
  })

  useEvent('WalletNoticeRead', () => {
    const notice = list.rows.value.find(row => row.type === 'wallet_notice')
    if (notice)
      list.update(conversationKey(notice), { noread: 0 })
  })

  useEvent('HaveDraft', ({ id, isDraft }) => {
    const row = list.find(id)
    if (row)
      list.update(id, { isDraft })
  })

  useEvent('setMuted', ({ chatId, muted }) => {
    list.change(() => list.update(chatId, { muted: muted ? 1 : 0 }))
    keepMutedKey(chatId, muted)
  })

  useEvent('updateRemark', ({ uid, remark }) => {
    list.change(() => list.update(conversationKey({ type: 'normal', cid: uid }), { title: String(remark) }))
  })

  function count(field: 'newfriends' | 'groupapplys', step: number) {
    data.value = { ...data.value, [field]: Math.max(0, data.value[field] + step) }
  }

  useEvent('SRmakefriend', () => count('newfriends', 1))
  useEvent('PEviewfriend', ({ total }) => count('newfriends', -(total ?? 1)))
  useEvent('SRgroupapplys', () => count('groupapplys', 1))
  useEvent('groupApply', () => count('groupapplys', -1))
}
