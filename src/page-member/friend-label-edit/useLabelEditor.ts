import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { positiveInteger } from '@/shared/positiveInteger'
import { regroupByLetter } from '@/utils/members/contactLetters'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import { NAME_STORAGE_KEY } from '../friend-labels/label'
import type { CandidateRow } from './friendLabelEdit.dto'
import { useCandidates } from './useCandidates'

export const viewModes = [
  { key: 'ungrouped', name: '隐藏已分组好友' },
  { key: 'grouped', name: '已分组好友' },
  { key: 'all', name: '全部好友' },
] as const

export const displayName = ({ remark, nickname, fuid }: CandidateRow) => remark.trim() || nickname.trim() || `用户${fuid}`

export function useLabelEditor() {
  const labelId = ref(0)
  const name = ref('')
  const systemKey = ref('')
  const isNameEdited = ref(false)
  const post = idempotentPost()
  const mode = ref<typeof viewModes[number]['key']>('ungrouped')
  /** friends that "grouped" shows; it doesn't change while they are unticked */
  const groupedSnapshot = shallowRef<Set<number>>()
  const searchKw = ref('')
  const keyword = ref('')

  const candidates = useCandidates(() => labelId.value, (label) => {
    systemKey.value = label.system_key ?? ''
    if (!isNameEdited.value)
      name.value = label.name || name.value
  })
  const { rows, total, known, pages, selectedIds, selectedSet } = candidates
  const unsaved = useUnsaved(() => [isNameEdited.value && name.value.trim(), selectedIds.value.join() !== (known.value?.selected ?? []).join()])
  const { busy: saving, runExclusive } = unsaved

  onLoad(({ labelId: given, id }) => {
    labelId.value = positiveInteger(given ?? id)
    const passedName = storage.get<string>(NAME_STORAGE_KEY)
    storage.remove(NAME_STORAGE_KEY)
    if (labelId.value && passedName)
      name.value = passedName
    void candidates.load()
  })

  const viewMode = computed({
    get: () => mode.value,
    set: (chosen) => {
      if (chosen === mode.value)
        return
      mode.value = chosen
      groupedSnapshot.value = chosen === 'grouped' && known.value ? selectedSet.value : undefined
    },
  })

  const shownFriends = computed(() => {
    const text = keyword.value.toLowerCase()
    const labelled = known.value?.labelled
    const grouped = groupedSnapshot.value ?? new Set(known.value?.selected)
    const shown = rows.value.filter(({ fuid, remark, nickname }) => {
      const isInView = mode.value === 'all' || (mode.value === 'grouped' ? grouped.has(fuid) : !labelled?.has(fuid))
      return isInView && (!text || remark.toLowerCase().includes(text) || nickname.toLowerCase().includes(text))
    })
    return shown.sort((a, b) => a.fuid - b.fuid)
  })
  const displayFriends = computed(() => regroupByLetter([{ letter: '', list: shownFriends.value }]))

  const emptyText = computed(() => {
    if (!known.value)
      return '正在加载好友…'
    if (!total.value)
      return '暂无好友'
    if (keyword.value)
      return '没有匹配的好友'
    return { ungrouped: '您所有好友都已分组', grouped: '本标签还没有好友', all: '暂无好友' }[mode.value]
  })
  const loadProgressText = computed(() => known.value && !pages.finished.value && total.value > rows.value.length
    ? `已加载 ${rows.value.length}/${total.value} 位好友，正在继续加载…`
    : '')

  /** Saving before the label's members are loaded would remove them. */
  const canSave = computed(() => !saving.value && name.value.trim() !== '' && (labelId.value === 0 || known.value !== undefined))

  async function save() {
    if (!canSave.value)
      return
    await runExclusive(async () => {
      const fields = { id: labelId.value, name: name.value.trim(), fuids: selectedIds.value.join() }
      const reply = await post<ServerReply>('friendlabel/save', { action: 'save_label', ...fields }, { isRepeatable: labelId.value > 0 })
      if (core.isSuccess(reply))
        unsaved.finish(String(reply.message || '保存成功'))
      else
        core.report(reply)
    })
  }

  const { failed, loadMore } = pages
  const friends = { known, failed, loadMore, selectedIds, selectedSet, toggleFuid: candidates.toggleFuid }
  const search = { viewMode, searchKw, keyword, displayFriends, emptyText, loadProgressText }
  return proxyRefs({ labelId, name, systemKey, isNameEdited, saving, canSave, save, ...friends, ...search })
}
