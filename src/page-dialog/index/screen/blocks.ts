import { type Ref, reactive, shallowRef, toRaw, watch } from 'vue'
import type { ChatMessage } from '@/shared/chat'
import { hasTimeAbove, rowKey } from '../conversation/rows'

interface BlockRow {
  key: string | number
  message: ChatMessage
  hasTime: boolean
}

/** Consecutive rows that are rendered or left out together. */
export interface MessageBlock {
  key: string | number
  rows: BlockRow[]
}

const BLOCK_SIZE = 15

const isSame = (one: BlockRow, other: BlockRow | undefined) =>
  one.key === other?.key && one.message === other.message && one.hasTime === other.hasTime

/**
 * Blocks start at the same rows as before, and unchanged blocks stay the same objects, so that only changed ones are
 * rendered again.
 */
export function intoBlocks(messages: ChatMessage[], old: MessageBlock[] = []): MessageBlock[] {
  const oldBlocks = new Map(old.map(block => [block.key, block]))
  const blocks: MessageBlock[] = []
  let rows: BlockRow[] = []
  messages.forEach((message, index) => {
    const key = rowKey(message)
    if (!index || oldBlocks.has(key) || rows.length >= BLOCK_SIZE) {
      rows = []
      blocks.push({ key, rows })
    }
    rows.push({ key, message: reactive(message), hasTime: hasTimeAbove(messages, index) })
  })
  return blocks.map((block) => {
    const before = oldBlocks.get(block.key)
    const stays = before?.rows.length === block.rows.length && block.rows.every((row, at) => isSame(row, before.rows[at]))
    return stays ? before : block
  })
}

export function useBlocks(messages: () => ChatMessage[]): Ref<MessageBlock[]> {
  const blocks = shallowRef<MessageBlock[]>([])
  watch(messages, now => blocks.value = intoBlocks(toRaw(now), blocks.value), { immediate: true })
  return blocks
}
