import { ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { useFinish } from '@/composables/useFinish'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import { positiveInteger } from '@/shared/positiveInteger'
import type { LabelsOfFriend } from './friendLabelAssign.dto'

export function useAssignment() {
  const { data, failed, load } = usePageData(() => core.get<LabelsOfFriend>('friendlabel/forfriend', { fuid: friend }))
  const selected = ref<number[]>([])
  const { busy: saving, runExclusive } = useBusy()
  const finish = useFinish()
  let friend = 0

  onLoad(({ fuid, uid }) => {
    friend = positiveInteger(fuid ?? uid)
    if (friend)
      void loadData()
    else
      core.toast('参数错误', 'back')
  })

  async function loadData() {
    const reply = await load()
    if (reply)
      selected.value = reply.selected_label_ids
  }

  function toggle(id: number) {
    selected.value = selected.value.includes(id) ? selected.value.filter(other => other !== id) : [...selected.value, id]
  }

  const save = () => runExclusive(async () => {
    const reply = await core.post<ServerReply>('friendlabel/save', { action: 'sync_friend_labels', fuid: friend, label_ids: selected.value.join() })
    if (core.isSuccess(reply))
      finish(String(reply.message || '已保存'))
    else
      core.report(reply)
  })

  return { data, failed, selected, saving, loadData, toggle, save }
}
