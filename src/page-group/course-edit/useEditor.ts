/*
 * Holds the state of the page on which a course is written or changed, from loading to saving and
 * leaving. Title, cover and rows are turned into one JSON draft, which is both what gets sent and
 * what is compared with the last saved state to find unsaved changes. Loading fills the fields and
 * then takes that draft as saved. Saving goes from save through store to send, which sets the id
 * of a new course, so that later saves change it instead of creating another.
 */
import { computed, ref, shallowRef } from 'vue'
import { useMediaRows } from '@/components/MediaRows/useMediaRows'
import type { KnownRow, MediaRow } from '@/components/MediaRows/useMediaRows'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/record'
import type { Picture } from '@/core/uploads'
import { toInteger } from '@/core/values'
import { onBackPress, onLoad } from '@/platform/pages'
import { unansweredRequest } from '@/utils/unansweredRequest'
import { useBusy } from '@/utils/useBusy'
import { usePageData } from '@/utils/usePageData'
import { askLecturer, closedTools, fetchCourse, type ReadCourse, useSoonBack } from '../courses/access'
import type { ReadItem } from '../courses/items'
import type { CourseBody, CourseItem, CourseListReply, SavedCourse } from '../courses/record'

/** ms until the member may try to save again */
const PATIENCE = 12_000

/** What an entry says about itself besides its content. */
export type EntryFacts = Pick<CourseItem, 'snapshot_uid' | 'snapshot_nickname' | 'snapshot_avatar' | 'msg_dateline'> & { isEdited: boolean }

type Row = MediaRow<EntryFacts>

/**
 * Entries added here start out as being edited, while rowOf sets isEdited to false for those from
 * the server.
 */
const newFacts = (): EntryFacts => ({ snapshot_uid: 0, snapshot_nickname: '', snapshot_avatar: '', msg_dateline: 0, isEdited: true })

/**
 * The server gives only addresses, so the url also serves as path. A vid or duration that is 0 or
 * not a number becomes undefined, and bodyOf writes it back as 0.
 */
function rowOf({ type, body, snapshot_uid, snapshot_nickname, snapshot_avatar, msg_dateline }: ReadItem): KnownRow<EntryFacts> {
  const { text = '', url, poster, vid, duration } = body
  return {
    kind: type,
    text: String(text),
    file: url ? { path: url, url, vid: Number(vid) || undefined, duration: Number(duration) || undefined } : undefined,
    cover: poster ? { path: poster, url: poster } : undefined,
    own: { snapshot_uid, snapshot_nickname, snapshot_avatar, msg_dateline, isEdited: false },
  }
}

/**
 * Each kind keeps only its own fields: a voice message of 5 seconds becomes url and duration 5,
 * and a kind not named here just its url. A row without a file gets an empty url.
 */
function bodyOf({ kind, text, file, cover }: Row): CourseBody {
  const url = file?.url ?? ''
  if (kind === 'text')
    return { text }
  if (kind === 'video')
    return { url, poster: cover?.url ?? '', vid: file?.vid ?? 0 }
  return kind === 'voice' ? { url, duration: file?.duration ?? 0 } : { url }
}

/** An entry as it is saved, and as its bubble shows it. */
export function itemOf(row: Row): CourseItem & { body: CourseBody } {
  // isEdited is left out, so opening or closing the text of an entry doesn't count as a change.
  const { snapshot_uid, snapshot_nickname, snapshot_avatar, msg_dateline } = row.own
  return {
    type: row.kind,
    body: bodyOf(row),
    snapshot_uid: snapshot_uid || 0,
    snapshot_nickname: snapshot_nickname || '',
    snapshot_avatar: snapshot_avatar || '',
    msg_dateline: msg_dateline || 0,
  }
}

/** Writes a course of a group, or changes one. */
export function useEditor() {
  const gid = ref(0)
  /** 0 until a new one has been saved */
  const id = ref(0)
  const title = ref('')
  const cover = shallowRef<Picture>()
  const list = useMediaRows<EntryFacts>({ resfrom: 'group-course', own: newFacts, shortest: 0 })
  const { busy, alone } = useBusy()
  const isDone = ref(false)
  const goBackSoon = useSoonBack()

  // The title is trimmed here, so added spaces at its ends are no change. The course cover is
  // saved by its path, whereas bodyOf saves a video's poster by its url.
  const draft = () => JSON.stringify({ title: title.value.trim(), cover: cover.value?.path ?? '', items: list.rows.value.map(itemOf) })
  /** what the server has, as a draft */
  let saved = draft()
  const isChanged = () => draft() !== saved

  const { loaded, failed, load: fetch } = usePageData<ReadCourse>(async () => {
    const closed = await closedTools(gid.value)
    // An access error ends the load, and an existing course is fetched by its id. For a new one
    // the course list is requested just to learn whether the member manages the group; the form
    // then starts empty.
    if (closed || id.value)
      return closed ?? fetchCourse({ id: id.value })
    const reply = await core.get<CourseListReply | ServerReply>('group/course_list', { gid: gid.value })
    return core.isServerReply(reply) ? reply : { course: {}, items: [], canEdit: Boolean(reply.isManager) }
  })

  async function load() {
    const arrived = await fetch()
    if (!arrived) {
      // The server may have more by now, which what stands here must not be saved over.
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
    title.value = course.title ?? ''
    cover.value = course.cover ? { path: course.cover_path || course.cover, url: course.cover } : undefined
    list.start(items.map(rowOf))
    // Has to come after the fields are filled. Taking the draft from them, not from the reply,
    // means that a title such as " A ", trimmed to "A" in the draft, isn't seen as a change.
    saved = draft()
  }

  const request = unansweredRequest()
  /** A new course that nobody has answered yet. The server may have it: a changed one must not become a second. */
  let unanswered: string | undefined

  // Returns false after a refusal, a timeout or a network failure, each with a message. A new
  // course is noted as unanswered before the request goes out. Any answer clears the note, even a
  // refusal, but a failed call leaves it for store to settle.
  async function send(data: string): Promise<boolean> {
    const patience = new AbortController()
    const timer = setTimeout(() => patience.abort(), PATIENCE)
    unanswered = id.value ? undefined : data
    try {
      const reply = await request.post<SavedCourse | ServerReply>('group/course_save', { gid: gid.value, id: id.value, data }, { mask: true, quiet: true, signal: patience.signal })
      unanswered = undefined
      if (!core.isSuccess(reply)) {
        core.report(reply)
        return false
      }
      id.value = toInteger((reply as unknown as SavedCourse).id) || id.value
      // Takes the data that was sent, not the current draft: whatever was typed during the request
      // still counts as unsaved.
      saved = data
      return true
    }
    catch (error) {
      if (!(error instanceof CallFailed))
        throw error
      core.toast(patience.signal.aborted ? '保存请求超时，请重试' : '网络异常，保存失败')
      return false
    }
    finally {
      clearTimeout(timer)
    }
  }

  /** Whether the server has all that is on the page. */
  async function store(): Promise<boolean> {
    const lacking = title.value.trim() ? list.lack() : '请填写标题'
    if (lacking) {
      core.toast(lacking)
      return false
    }
    const data = draft()
    // Suppose new course A got no answer and the title was then changed, giving draft B. A is sent
    // again first; if the answer brings id 7, B is saved to course 7. If A fails again or is
    // refused, B isn't sent. With an unchanged draft one request is enough.
    const isSettled = unanswered === undefined || unanswered === data || await send(unanswered)
    return isSettled && send(data)
  }

  const save = () => alone(async () => {
    // Read before store, because a successful save may set the id.
    const isNew = !id.value
    // isDone stays true once the closing message is shown, so a further tap before the page goes
    // back doesn't save again.
    if (isDone.value || !await store())
      return
    if (isNew) {
      core.toast('已保存，可继续编辑或从群聊导入')
      return
    }
    isDone.value = true
    core.toast('已保存', undefined, 'success')
    goBackSoon()
  })

  async function addVideo() {
    const row = list.insert('video')
    await replaceVideo(row)
  }

  async function replaceVideo(row: Row) {
    await list.choose(row)
    if (!row.file && !row.upload)
      core.toast('视频选择失败')
  }

  onLoad((query) => {
    gid.value = toInteger(query.gid)
    id.value = toInteger(query.id)
    if (gid.value)
      void load()
    else
      core.toast('参数错误', 'back')
  })

  let mayLeave = false
  // Returning true holds the page back. The answer has to be given at once, while the question in
  // leave waits for the member, so leave calls back itself later. Before the course has loaded
  // there is nothing to lose, and list.running holds the page even if the draft is unchanged.
  onBackPress(() => {
    if (mayLeave || isDone.value || !loaded.value || (!isChanged() && !list.running.value))
      return false
    void leave()
    return true
  })

  async function leave() {
    if (!await core.confirm('写好的内容还没有保存', '放弃修改？', { confirmText: '放弃', cancelText: '继续编辑' }))
      return
    // Set before going back, so that the handler above lets the page close instead of asking
    // again.
    mayLeave = true
    core.back()
  }

  return { gid, id, title, cover, list, loaded, failed, load, busy, isHeld: computed(() => busy.value || isDone.value), save, store, isChanged, addVideo, replaceVideo }
}
