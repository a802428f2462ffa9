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

/** What joins every open conversation: each takes it and follows it by itself. */
const features: ((conversation: Conversation) => void)[] = [
  useDraft,
  useGroupNotice,
  useLiveEvents,
  useMuteSchedule,
  useReadReceipts,
]

/** What the page of one conversation shows and does; the parts of the screen get it from `useOpenConversation`. */
export function useConversation() {
  const messages = useMessages()
  const talk = { ...messages, ...useHistory(messages), ...useLoading(messages), ...useSending(messages) }
  const conversation = { ...talk, ...useComposer(talk), ...useLocating(talk), ...useVoicePlayback(talk), ...useMultiSelect(talk), ...useInviters(talk) }
  features.forEach(join => join(conversation))
  useOpening(conversation)
  return conversation
}

/** For features and parts of the screen that work on an open conversation. */
export type Conversation = ReturnType<typeof useConversation>
