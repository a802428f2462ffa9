/*
 * Backs the page of a single course. The query fills gid and id, and load then fetches the course
 * and either passes a lecturer in the result to askLecturer or starts the voice queue on the
 * items. Showing the page again repeats the load once loaded is set. Deleting and forwarding use
 * the same two ids, and forwarding takes title and cover from the data loaded last.
 */
import { computed, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { useDelayedBack } from '@/composables/useDelayedBack'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad, onShow } from '@/platform/pages'
import { toInteger } from '@/shared/values'
import { shareIntoChat } from '@/utils/chat/shareIntoChat'
import { changeOrReload } from '@/utils/requests/changeOrReload'
import { askLecturer, courseAccessError, fetchCourse, type ReadCourse } from '../courses/access'
import { useVoiceQueue } from './useVoiceQueue'

export function useCourse() {
  const gid = ref(0)
  const id = ref(0)
  const { busy, runExclusive } = useBusy()
  const goBackSoon = useDelayedBack(400)

  const { data, loaded, failed, load: fetch } = usePageData(async (): Promise<ReadCourse | ServerReply> => {
    // Access is checked only until the course has loaded; later reloads go straight to
    // fetchCourse. A result from the check is returned in place of the course, which then isn't
    // requested.
    const closed = loaded.value ? undefined : await courseAccessError(gid.value)
    return closed ?? await fetchCourse({ id: id.value, gid: gid.value })
  })
  const items = computed(() => data.value?.items ?? [])
  const voices = useVoiceQueue(() => id.value, () => items.value)

  // A reload while a voice message plays doesn't interrupt it, because start does nothing as long
  // as one is playing.
  async function load() {
    const arrived = await fetch()
    if (arrived?.lecturer !== undefined)
      await askLecturer(arrived.lecturer)
    else if (arrived)
      voices.start()
  }

  const edit = () => core.navito('group/course-edit', { gid: gid.value, id: id.value })

  const remove = () => runExclusive(async () => {
    if (!await core.confirm('确定删除该课程？', '提示'))
      return
    const reply = await changeOrReload(core.post<ServerReply>('group/course_delete', { id: id.value }), load)
    if (!core.isSuccess(reply)) {
      core.report(reply)
      return
    }
    core.toast('已删除', undefined, 'success')
    goBackSoon()
  })

  async function forward() {
    if (!core.userinfo.uid) {
      core.toast('请先登录', 'login')
      return
    }
    const title = data.value?.course.title || '群课程'
    await shareIntoChat({
      title,
      url: core.page('group/course-detail', { gid: gid.value, id: id.value }),
      cover: data.value?.course.cover || core.system.defaultimg,
      desc: `群课程，共${items.value.length}条内容`,
      style: 'large',
    }, { spct: `[群课程] ${title}` })
  }

  onLoad((query) => {
    gid.value = toInteger(query.gid)
    id.value = toInteger(query.id)
    if (id.value && gid.value)
      void load()
    else
      core.toast(id.value ? '参数错误' : '课程参数错误', 'back')
  })
  // While loaded is false this does nothing, so it adds no second request to the one from onLoad.
  onShow(() => loaded.value && void load())

  return { gid, data, items, failed, load, voices, busy, edit, remove, forward }
}
