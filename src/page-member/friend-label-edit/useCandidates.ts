import { computed, shallowRef } from 'vue'
import { core } from '@/core'
import { useFriendCandidates } from '@/composables/useFriendCandidates'
import type { CandidateRow, LabelCandidatesReply } from './friendLabelEdit.dto'

/** All friends of the member, and who of them belongs to the label. */
export function useCandidates(labelId: () => number, onLabel: (label: { name: string, system_key?: string }) => void) {
  /** what the server knows of the label; nothing may be saved before */
  const known = shallowRef<{ selected: number[], labelled: Set<number> }>()
  /** what the member has ticked and unticked here, also before the server answered */
  const choices = shallowRef(new Map<number, boolean>())

  const candidates = useFriendCandidates<CandidateRow, LabelCandidatesReply>({
    name: 'FLEditCandidates',
    ask: params => core.get<LabelCandidatesReply>('friendlabel/candidates', { label_id: labelId(), ...params }),
    onFirst: takeLabel,
    others: reply => reply.selected_rows ?? [],
  })

  function takeLabel({ label, selected_fuids = [], labelled_fuids = [] }: LabelCandidatesReply) {
    known.value = { selected: selected_fuids, labelled: new Set(labelled_fuids) }
    if (label)
      onLabel(label)
  }

  /** In the order in which they were ticked. */
  const selectedIds = computed(() => {
    const before = known.value?.selected ?? []
    const added = [...choices.value].filter(([fuid, isChosen]) => isChosen && !before.includes(fuid)).map(([fuid]) => fuid)
    return [...before.filter(fuid => choices.value.get(fuid) !== false), ...added]
  })
  const selectedSet = computed(() => new Set(selectedIds.value))

  function toggleFuid(fuid: number) {
    const changed = new Map(choices.value)
    // Once more at the end, if it is ticked again.
    changed.delete(fuid)
    choices.value = changed.set(fuid, !selectedSet.value.has(fuid))
  }

  return { ...candidates, known, selectedIds, selectedSet, toggleFuid }
}
