/*
 * Lists the member's tasks by stage and hands in screenshots for them. chooseScreenshot lets the
 * member pick pictures, uploads them, posts the result and refreshes the list, for one task at a
 * time with `uploadingId` as the lock. The number of pictures comes from the loaded page.
 */
import { computed, ref, watch } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { chooseScreenshots, uploadScreenshotsSerially } from '@/utils/media/serialUpload'
import { nestedPayloadOf } from '@/utils/requests/replyPayload'
import type { AddRewardOrder, TaskPage } from '../advertiser.dto'
import { useRecordList } from '../useRecordList'

const tabs = [{ key: 'pending_upload', name: '待上传' }, { key: 'auditing', name: '审核中' }, { key: 'done', name: '已完成' }] as const

/** The member's tasks to add advertisers in WeChat. */
export function useTasks() {
  const activeTab = ref<typeof tabs[number]['key']>('pending_upload')
  const { page, list } = useRecordList<AddRewardOrder, TaskPage>('advertiser.addRewardMyList', reply => nestedPayloadOf<TaskPage>(reply), { filter: () => ({ tab: activeTab.value, pagesize: 20 }) })
  const uploadingId = ref(0)
  // 2 or more asks for 2 pictures, anything else for 1, also before the first page has arrived.
  const requiredScreenshots = computed(() => (page.value.screenshot_required ?? 0) >= 2 ? 2 : 1)

  watch(activeTab, () => list.reset())

  async function chooseScreenshot({ id, advertiser_uid: target_uid }: AddRewardOrder) {
    if (uploadingId.value)
      return
    // Written as a negation so that undefined and NaN are refused too, not just 0 and negative
    // ids.
    if (!(target_uid > 0)) {
      core.toast('任务数据异常，请下拉刷新')
      return
    }
    const chosen = await chooseScreenshots(requiredScreenshots.value)
    // The lock isn't held while pictures are being chosen, so another task may have started
    // uploading meanwhile.
    if (!chosen || uploadingId.value)
      return
    uploadingId.value = id
    try {
      // An upload without a result leaves `screenshot` undefined and nothing is posted. A single
      // picture sends '' as the second.
      const [screenshot, screenshot2 = ''] = await uploadScreenshotsSerially(chosen) ?? []
      if (!screenshot)
        return
      const reply = await core.post<ServerReply>('advertiser.addRewardUpload', { target_uid, screenshot, screenshot2 })
      core.toast(String(reply.message || '提交失败，请重试'))
      void list.refresh()
    }
    finally {
      uploadingId.value = 0
    }
  }

  return { tabs, activeTab, page, list, uploadingId, requiredScreenshots, chooseScreenshot }
}
