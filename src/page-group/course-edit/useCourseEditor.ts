import { ref } from 'vue'
import { useCourseForm } from '@/components/forms/CourseForm/useCourseForm'
import { rowOf, savedContent } from '@/components/forms/MediaRows/courseBody'
import type { MediaRow } from '@/components/forms/MediaRows/useMediaRows'
import { useDelayedBack } from '@/composables/useDelayedBack'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import { toInteger } from '@/shared/values'
import { createOnce, idempotentPost } from '@/utils/requests/idempotentPost'
import { dataOf } from '@/utils/requests/replyPayload'
import { askLecturer, courseAccessError, fetchCourse, type ReadCourse } from '../courses/access'
import type { CourseBody, CourseItem, CourseListReply, SavedCourse } from '../courses/courses.dto'

/** ms before a save request is aborted, so that the member can try again */
const SAVE_TIMEOUT = 12_000

/** Author and time of an entry, and whether its text is being edited. */
type EntryDetails = Pick<CourseItem, 'snapshot_uid' | 'snapshot_nickname' | 'snapshot_avatar' | 'msg_dateline'> & { isEdited: boolean }

const newDetails = (): EntryDetails => ({ snapshot_uid: 0, snapshot_nickname: '', snapshot_avatar: '', msg_dateline: 0, isEdited: true })

/** The entry of a form row, for saving and for its preview bubble. */
export function itemOf(row: MediaRow<EntryDetails>): CourseItem & { body: CourseBody } {
  const { snapshot_uid, snapshot_nickname, snapshot_avatar, msg_dateline } = row.own
  return {
    ...savedContent(row, 'url'),
    snapshot_uid,
    snapshot_nickname,
    snapshot_avatar,
    msg_dateline,
  }
}

/** Creates or edits a course of a group. */
export function useCourseEditor() {
  const gid = ref(0)
  /** 0 until a new course has been saved */
  const id = ref(0)
  const form = useCourseForm<EntryDetails, CourseItem>({ resfrom: 'group-course', own: newDetails, shortest: 0, itemOf })
  /** Entries were imported that the form doesn't have yet. Saving it would delete them. */
  const isOutdated = ref(false)
  const goBackSoon = useDelayedBack(400)

  const { loaded, failed, load: fetch } = usePageData<ReadCourse>(async () => {
    const closed = await courseAccessError(gid.value)
    if (closed || id.value)
      return closed ?? fetchCourse({ id: id.value })
    const reply = dataOf(await core.get<CourseListReply | ServerReply>('group/course_list', { gid: gid.value }))
    return core.isServerReply(reply) ? reply : { course: {}, items: [], canEdit: reply.isManager }
  })

  async function load() {
    const arrived = await fetch()
    if (!arrived) {
      // The course may have changed on the server; saving the old version would overwrite that.
      failed.value ||= loaded.value
      return
    }
    const { course, items, canEdit, lecturer } = arrived
    if (lecturer !== undefined)
      return askLecturer(lecturer)
    if (!canEdit) {
      core.toast(id.value ? '无权编辑' : '仅群主或群管理员可创建课程', 'back')
      return
    }
    // During an import the member may have gone on with title and cover.
    const edited = isOutdated.value && form.isChanged() ? { title: form.title.value, cover: form.cover.value } : undefined
    form.start({
      title: course.title,
      cover: course.cover ? { path: course.cover_path || course.cover, url: course.cover } : undefined,
      rows: items.map(({ type, given, body, snapshot_uid, snapshot_nickname, snapshot_avatar, msg_dateline }) =>
        rowOf(type, given, body, { snapshot_uid, snapshot_nickname, snapshot_avatar, msg_dateline, isEdited: false })),
    })
    isOutdated.value = false
    if (edited)
      [form.title.value, form.cover.value] = [edited.title, edited.cover]
  }

  /** Shows the imported entries. */
  function sync() {
    isOutdated.value = true
    return load()
  }

  const post = idempotentPost()

  function close() {
    core.toast('已保存', undefined, 'success')
    goBackSoon()
  }

  /** False also if the page closes because the server hasn't named the new course: saved again, it would be created twice. */
  const send = createOnce(() => !id.value, async (data) => {
    const isRepeatable = id.value > 0
    const timeout = new AbortController()
    const timer = setTimeout(() => timeout.abort(), SAVE_TIMEOUT)
    try {
      const reply = await post<SavedCourse | ServerReply>('group/course_save', { gid: gid.value, id: id.value, data }, { mask: true, quiet: isRepeatable, isRepeatable, signal: timeout.signal })
      if (!core.isSuccess(reply)) {
        core.report(reply)
        return false
      }
      id.value = (reply as unknown as SavedCourse).id || id.value
      form.markSaved(data)
      if (!id.value)
        close()
      return id.value > 0
    }
    catch (error) {
      if (error instanceof CallFailed && isRepeatable)
        core.toast(timeout.signal.aborted ? '保存请求超时，请重试' : '网络异常，保存失败')
      throw error
    }
    finally {
      clearTimeout(timer)
    }
  })

  /** Saves the form. True when the server has accepted it. */
  async function store(): Promise<boolean> {
    const error = isOutdated.value ? '正在同步导入的内容，请稍候' : form.validationError()
    if (!error)
      return send(form.draft())
    core.toast(error)
    return false
  }

  const save = () => form.runExclusive(async () => {
    const isNew = !id.value
    if (!await store())
      return
    if (isNew) {
      core.toast('已保存，可继续编辑或从群聊导入')
      return
    }
    close()
  })

  onLoad((query) => {
    gid.value = toInteger(query.gid)
    id.value = toInteger(query.id)
    if (gid.value)
      void load()
    else
      core.toast('参数错误', 'back')
  })

  return { gid, id, form, loaded, failed, isOutdated, load, sync, save, store }
}
