import { type Ref, computed, reactive, shallowRef, toRaw, watch } from 'vue'
import { type OutboxMessage, outboxOf, unstored } from '@/core/outbox'
import type { ChatMessage } from '@/shared/chat'
import { settle } from './delivery'
import { type Row, isStoredAs, rowKey } from './rows'
import type { ConversationRecord } from './types'
import { localFiles, uploadProgress } from './uploads'

/** The rows with the places at which they are shown. */
const withPlaces = (rows: Row[]) => rows.flatMap(row => [row, row.after])

/** The rows for the conversation's messages in the outbox. */
export function useUnsent(chat: ConversationRecord): Ref<ChatMessage[]> {
  const rows = shallowRef<ChatMessage[]>([])

  const messages = computed(() => outboxOf({ type: chat.type, cid: chat.chatid }).filter(({ deleted }) => !deleted))
  const storedAs = (message: OutboxMessage) => toRaw(chat.data.messages).find(row => rowKey(row) === message.id || isStoredAs(message, row))
  const waiting = computed(() => messages.value.filter(message => !storedAs(message)))

  // A message that the history shows needs no lookup. One would come too late if the member recalls it now.
  watch(() => chat.data.messages, () => {
    for (const message of messages.value) {
      const stored = storedAs(message)
      if (stored && rowKey(stored) !== message.id)
        settle(message, toRaw(stored)).catch(() => {})
    }
  })

  /** A row stays the same object, which also has the state of a voice that is being played. */
  function rowOf({ id, row, writtenAt, failed, stopped, outdated, after, medium }: OutboxMessage): ChatMessage {
    const shown = reactive(rows.value.find(known => known.id === id) ?? { ...row, special: { ...row.special } })
    const files = localFiles.get(id)
    // Only a message that is still on its way will be stored below those of others. The place may also be unknown.
    Object.assign(shown, { status: failed ? -1 : 0, unstored: unstored.has(id) || !!files?.isUnstored, after: stopped && (after || !outdated) ? after : Infinity, addtime: Math.floor(writtenAt / 1000) }, files && { message: files.address, poster: files.poster?.address ?? row.poster })
    if (medium && medium.type !== 'audio')
      shown.special.progress = uploadProgress.get(id) ?? 0
    return toRaw(shown)
  }

  watch([waiting, localFiles, uploadProgress, unstored], () => {
    const before = withPlaces(rows.value)
    const next = waiting.value.map(rowOf)
    if (next.length !== rows.value.length || withPlaces(next).some((part, at) => part !== before[at]))
      rows.value = next
  }, { flush: 'sync' })

  return rows
}
