/*
 * Lists the member's follow labels and deletes them. `loadList` is the one source of labels, title
 * and state: it runs each time the page is shown, on a pull and after a deletion. A failed load
 * sets `failed` but keeps the labels loaded before.
 */
import { ref, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onPullDownRefresh, onShow, usePage } from '@/platform/pages'
import { changeOrReload } from '@/utils/requests/changeOrReload'
import type { CountedLabel, FollowLabelsReply } from './followLabels.dto'

export function useFollowLabels() {
  const { setTitle } = usePage()
  const title = ref('关注标签')
  const labels = shallowRef<CountedLabel[]>([])
  const loaded = ref(false)
  const failed = ref(false)
  const manageMode = ref(false)
  const { runExclusive } = useBusy()

  async function loadList() {
    failed.value = false
    try {
      const reply = await core.ask<FollowLabelsReply>('followlabel/main')
      // Covers a request that ends without a reply, while the `catch` below covers one that
      // throws.
      failed.value = !reply
      if (!reply)
        return
      labels.value = reply.labels
      loaded.value = true
      title.value = reply.title || title.value
      setTitle(title.value)
    }
    catch {
      failed.value = true
    }
  }
  // Showing the page again reloads the list, so a label added on the page that `goNew` opens
  // appears on return.
  onShow(loadList)
  onPullDownRefresh(loadList)

  function goNew() {
    manageMode.value = false
    core.navito('member/follow-label-add')
  }

  async function onDelete({ id, name }: CountedLabel) {
    // `ask` shows the dialog even if the label's name contains words that would open the sign-in prompt.
    if (!await core.confirm(`确定删除「${name}」？关注关系不受影响，仅清除该标签。`, '删除标签', { ask: true }))
      return
    await runExclusive(async () => {
      const reply = await changeOrReload(core.post<ServerReply | null>('followlabel/save', { action: 'delete', label_id: id }, { failureText: '网络异常，请重试' }), loadList)
      if (reply?.type !== 'success') {
        core.toast(String(reply?.message || '操作失败'))
        return
      }
      // Removes the row before the reload, so the deleted label is gone even if that reload fails.
      labels.value = labels.value.filter(label => label.id !== id)
      core.toast('已删除', undefined, 'success')
      await loadList()
    })
  }

  return { title, labels, loaded, failed, manageMode, loadList, goNew, onDelete }
}
