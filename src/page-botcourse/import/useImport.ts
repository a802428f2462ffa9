/*
 * Lets the member choose a group chat, pick messages from it and copy them into the course given
 * in the page's query. The groups are loaded once the course id is known; choosing one restarts
 * the message picker, which fetches its pages for that group. Submitting sends the picked ids and
 * goes back after a short delay.
 */
import { computed, ref, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { useDelayedBack } from '@/composables/useDelayedBack'
import { useMessagePicker } from '@/composables/useMessagePicker'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad, onPullDownRefresh } from '@/platform/pages'
import { toInteger } from '@/shared/values'
import { getBotData, isBotError, messagePayloadOf } from '@/utils/assistantReply'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import type { BotCourseGroup, GroupMessagePreview, GroupMessages } from '../botcourse.dto'
import { canonicalizeGroupsById, ROLE_ALL, ROLE_FOUNDER, ROLE_MANAGER } from '../groupRoles'

/**
 * The server's has_more, not the number of rows received, tells whether another page follows.
 */
const PAGE_SIZE = 50

/** Imports messages of a group chat into a recorded course. */
export function useImport() {
  const courseId = ref(0)
  const groupId = ref(0)
  const groups = shallowRef<BotCourseGroup[]>([])
  const groupFilter = ref<string>(ROLE_ALL)
  const keyword = ref('')
  const loaded = ref(false)
  const failed = ref(false)
  const { busy: submitting, runExclusive } = useBusy()
  const post = idempotentPost()
  const goBackSoon = useDelayedBack(500)

  /** Groups in which the member is founder and manager match both filters. */
  const displayGroups = computed(() => {
    // An empty search text is part of every name, so it hides nothing. Upper and lower case are
    // treated alike.
    const searched = keyword.value.trim().toLowerCase()
    return groups.value.filter(({ name, is_founder, is_manager }) =>
      (groupFilter.value !== ROLE_FOUNDER || is_founder) && (groupFilter.value !== ROLE_MANAGER || is_manager) && name.toLowerCase().includes(searched))
  })

  async function loadGroups() {
    failed.value = false
    try {
      const found = await getBotData<{ items: BotCourseGroup[] }>('member.botcourse.groups')
      // Only a failure before the first success counts as failed. Later on the groups already
      // shown stay in place.
      failed.value = !found && !loaded.value
      if (!found)
        return
      groups.value = canonicalizeGroupsById(found.items)
      loaded.value = true
    }
    catch {
      // The core has already shown the error.
      failed.value = !loaded.value
    }
  }

  // The group is read at the time of each request. A missing reply is passed on as it is, which
  // keeps it apart from a page without messages.
  const { list, picked, restart, toggle, pickAll, chosen } = useMessagePicker<GroupMessagePreview>(async (before_id) => {
    const found = await getBotData<GroupMessages>('member.botcourse.previewGroup', { gid: groupId.value, before_id, limit: PAGE_SIZE })
    return found && { rows: found.messages ?? [], more: found.has_more ?? false }
  })

  function chooseGroup({ id }: BotCourseGroup) {
    // Choosing the current group again doesn't restart its messages.
    if (id === groupId.value)
      return
    // Has to be set before the restart, whose request reads it.
    groupId.value = id
    void restart()
  }

  const submitImport = () => runExclusive(async () => {
    // With nothing picked no request is sent.
    const ids = chosen()
    if (!ids.length) {
      core.toast('请选择消息')
      return
    }
    const reply = await post<ServerReply>('member.botcourse.importFromGroup', { course_id: courseId.value, gid: groupId.value, msg_ids: JSON.stringify(ids) })
    if (isBotError(reply)) {
      core.report(reply)
      return
    }
    // A count of 0 is shown as 0. Only when the server sends no count does the number of picked
    // messages stand in.
    core.toast(`已导入 ${messagePayloadOf<{ count: number }>(reply).count ?? ids.length} 条`, undefined, 'success')
    goBackSoon()
  })

  // Without a course id there is nothing to import into, so no groups are loaded and the page only
  // shows the error.
  onLoad((query) => {
    courseId.value = toInteger(query.course_id)
    if (courseId.value)
      void loadGroups()
    else
      core.toast('参数错误', 'back')
  })
  // The list of messages reloads itself.
  onPullDownRefresh(() => groupId.value ? picked.clear() : loadGroups())

  return { groupId, groups, displayGroups, groupFilter, keyword, loaded, failed, loadGroups, chooseGroup, list, picked, toggle, pickAll, submitting, submitImport }
}
