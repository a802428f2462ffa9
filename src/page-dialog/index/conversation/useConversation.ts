/*
 * Builds the conversation in layers, each composable receiving the merged members of the layers
 * before it. The message state comes first, then what works on it alone, then what needs both.
 */
import { useGroupNotice } from '../group/useGroupNotice'
import { useInviters } from '../group/useInviters'
import { useMuteSchedule } from '../group/useMuteSchedule'
import { useMultiSelect } from '../selection/useMultiSelect'
import { useVoicePlayback } from '../voice/useVoicePlayback'
import { useComposer } from './useComposer'
import { useDraft } from './useDraft'
import { useHistory } from './useHistory'
import { useLiveEvents } from './useLiveEvents'
import { useLoading } from './useLoading'
import { useLocating } from './useLocating'
import { useMessages } from './useMessages'
import { useOpening } from './useOpening'
import { useReadReceipts } from './useReadReceipts'
import { useSending } from './useSending'

/** Composables that only react to an open conversation and return nothing to it. */
const features: ((conversation: Conversation) => void)[] = [
  useDraft,
  useGroupNotice,
  useLiveEvents,
  useMuteSchedule,
  useReadReceipts,
]

/** The state and actions of a conversation's page. Its components get them from `useOpenConversation`. */
export function useConversation() {
  const messages = useMessages()
  const base = { ...messages, ...useHistory(messages), ...useLoading(messages), ...useSending(messages) }
  // These need members of the previous layer: `useLocating`, for one, pages back with
  // `onScrolltoUpper` from `useHistory`. In both merges a later spread replaces an earlier member
  // of the same name.
  const conversation = { ...base, ...useComposer(base), ...useLocating(base), ...useVoicePlayback(base), ...useMultiSelect(base), ...useInviters(base) }
  features.forEach(feature => feature(conversation))
  // Comes after the features, whose watchers then already exist: the one on `chat.owner` in
  // `useDraft` has no immediate run and would miss an earlier change.
  useOpening(conversation)
  return conversation
}

export type Conversation = ReturnType<typeof useConversation>
