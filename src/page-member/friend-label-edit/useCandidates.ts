import { computed, shallowRef } from 'vue'
import { useFriendCandidates } from '@/composables/useFriendCandidates'
import { core } from '@/core'
import type { CandidateRow, LabelCandidatesReply } from './friendLabelEdit.dto'

/** All friends of the member, and those selected for the label. */
export function useCandidates(labelId: () => number, onLabel: (label: { name: string, system_key?: string }) => void) {
  /** the label's members on the server; saving isn't possible before they are loaded */
  const known = shallowRef<{ selected: number[], labelled: Set<number> }>()
  /** ticked and unticked friends, also from before the server's reply */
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

  /** In the order of selection. */
  const selectedIds = computed(() => {
    const before = known.value?.selected ?? []
    const added = [...choices.value].filter(([fuid, isChosen]) => isChosen && !before.includes(fuid)).map(([fuid]) => fuid)
    return [...before.filter(fuid => choices.value.get(fuid) !== false), ...added]
  })
  const selectedSet = computed(() => new Set(selectedIds.value))

  function toggleFuid(fuid: number) {
    const changed = new Map(choices.value)
    // Delete the entry first, so that a friend who is ticked again moves to the end.
    changed.delete(fuid)
    choices.value = changed.set(fuid, !selectedSet.value.has(fuid))
  }

  return { ...candidates, known, selectedIds, selectedSet, toggleFuid }
}
