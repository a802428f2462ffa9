import { core } from '@/core'
import type { DialogRow } from '@/core/chat'
import { draftKey } from '@/core/conversationCache'
import { textLine } from '@/utils/chat/previewText'

/** What the member has begun to write in a conversation; empty without a draft. */
export function draftText({ type, cid }: Pick<DialogRow, 'type' | 'cid'>): string {
  const draft = core.cachereadsync<string>(draftKey(type, cid), '')
  return draft && textLine(draft)
}
