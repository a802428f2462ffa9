/*
 * Loads the courses of a group for a list page and opens the pages for reading, editing or
 * creating one. The group id comes from the query and goes along to those pages. The list is
 * fetched on opening, on a pull down and, once loaded, whenever the page is shown again.
 */
import { ref } from 'vue'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad, onPullDownRefresh, onShow } from '@/platform/pages'
import { siteDate } from '@/shared/siteTime'
import { toInteger } from '@/shared/values'
import { dataOf } from '@/utils/requests/replyPayload'
import { formatDate } from '@/utils/texts/dateText'
import { courseAccessError } from '../courses/access'
import type { CourseListReply } from '../courses/courses.dto'

/** The date of a timestamp in seconds; empty for 0. */
export const dayOf = (seconds: number) => seconds ? formatDate(siteDate(seconds * 1000)) : ''

export function useCourses() {
  const gid = ref(0)

  const { data: reply, loaded, failed, load } = usePageData(async (): Promise<CourseListReply | ServerReply> => {
    // Access is checked only until the list has loaded; an error from it takes the place of the
    // list.
    const closed = loaded.value ? undefined : await courseAccessError(gid.value)
    return closed ?? dataOf(await core.get<CourseListReply | ServerReply>('group/course_list', { gid: gid.value }))
  })

  function open(id: number) {
    if (toInteger(id))
      core.navito('group/course-detail', { gid: gid.value, id })
    else
      core.toast('课程参数异常')
  }

  const edit = (id: number) => core.navito('group/course-edit', { gid: gid.value, id })

  onLoad((query) => {
    gid.value = toInteger(query.gid)
    if (gid.value)
      void load()
    else
      core.toast('参数错误', 'back')
  })
  // Picks up changes made on the detail and edit pages when the member returns.
  onShow(() => loaded.value && void load())
  onPullDownRefresh(load)

  // The editor takes id 0 as a course that doesn't exist yet.
  return { reply, failed, load, open, edit, create: () => edit(0) }
}
