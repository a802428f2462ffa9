import { watch } from 'vue'
import { deleteFromOutbox, outbox } from '@/core/outbox'
import { pendingConversationContext, removePendingConversationByKey } from '@/core/pendingConversations'
import { useEvent } from '@/platform/events'
import { type DialogRow, conversationKey } from '@/shared/chat'
import { lastId, newRow } from './rows'
import type { Rows } from './useRows'

/** Keeps the rows true when a message goes away or can't be sent. `refresh` asks the server for the rows again. */
export function useLastLines(list: Rows, refresh: () => void) {
  /** Only the server knows whether it was the last message. Its row must not give way to what the socket announced. */
  function askServer(key: string) {
    removePendingConversationByKey(pendingConversationContext(), key)
    list.change(() => delete list.find(key)?.__pendingConversation)
    refresh()
  }

  useEvent('SRcanclechat', ({ dialogtype: type, dialogid: cid, mid, spct }) => {
    const key = conversationKey({ type, cid })
    // The server's row may only come in a minute, and nobody should read the message until then.
    list.change(() => {
      const row = list.find(key)
      if (row && lastId(row) === mid)
        list.update(key, { message: spct, messagePreviewRed: false, nicknametext: '' })
    })
    askServer(key)
  })
  useEvent('ChatMessageCancelled', ({ key }) => askServer(key))
  useEvent('ClearMessages', ({ type, chatid: cid }) => {
    const key = conversationKey({ type, cid })
    // Unread messages are newer than those that were cleared.
    if (!list.find(key)?.noread)
      list.update(key, { message: '', nicknametext: '' })
    refresh()
  })

  useEvent('SRrmdialog', ({ ctypeid }) => {
    outbox.value.filter(({ place }) => conversationKey(place) === ctypeid).forEach(({ id }) => void deleteFromOutbox(id))
  })

  /** The server has no row for a conversation whose first message it has refused. These stand in while that is so. */
  const ownRows = new Map<string, DialogRow>()

  watch([outbox, list.rows], () => {
    const failed = new Map(outbox.value.filter(message => message.failed && !message.deleted).map(message => [conversationKey(message.place), message]))
    for (const [key, row] of ownRows) {
      if (!failed.has(key) && ownRows.delete(key) && list.find(key) === row)
        list.remove(key)
    }
    for (const [key, { place, writtenAt }] of failed) {
      if (list.find(key))
        continue
      const row = { ...newRow(place.type, place.cid), ...place, addtime: Math.floor(writtenAt / 1000) }
      ownRows.set(key, row)
      list.moveUp(row)
    }
  })
}
