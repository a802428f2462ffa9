import { core } from '@/core'
import { draftKey } from '@/core/conversationCache'
import type { DialogRow } from '@/shared/chat'

/** Whether the member has an unsent draft in a conversation. */
export const hasDraft = ({ type, cid }: Pick<DialogRow, 'type' | 'cid'>) => Boolean(core.cachereadsync<string>(draftKey(type, cid), ''))
