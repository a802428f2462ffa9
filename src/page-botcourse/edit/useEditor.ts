/*
 * Holds the state and actions behind creating or editing a recorded course. Loading fills the
 * shared form; saving sends title and cover first, which gives a new course its id, and then the
 * items under that id. Opening the import page saves everything and marks the items as outdated,
 * so that the next show of the page or the next save loads them again. Saving and opening the
 * import share the form's lock, while refreshing has its own.
 */
import { ref } from 'vue'
import { useCourseForm } from '@/components/forms/CourseForm/useCourseForm'
import type { MediaRow } from '@/components/forms/MediaRows/useMediaRows'
import { useBusy } from '@/composables/useBusy'
import { useDelayedBack } from '@/composables/useDelayedBack'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad, onShow, usePage } from '@/platform/pages'
import { showActionSheet } from '@/platform/ui'
import { toInteger } from '@/shared/values'
import { isBotError, messagePayloadOf, postBotData } from '@/utils/assistantReply'
import { createOnce, idempotentPost } from '@/utils/requests/idempotentPost'
import type { BotCourseDetail, BotCourseItem } from '../botcourse.dto'
import { loadCourse } from '../loadCourse'
import { type ItemFacts, itemOf, mapItems, newFacts } from './items'

/**
 * In the order of the labels in insertAfter, where the chosen index picks the kind: index 2 is
 * "视频" and gives 'video'. Both lists have to change together.
 */
const kinds = ['text', 'image', 'video', 'voice'] as const

/** Creates or edits a recorded course. */
export function useEditor() {
  const { setTitle } = usePage()
  /** 0 until a new course has been saved */
  const id = ref(0)
  const form = useCourseForm<ItemFacts, BotCourseItem>({ resfrom: 'bot-course', own: newFacts, voiceType: 'audio', itemOf })
  const { list } = form
  /** the import page was opened, so the server may have new items */
  const needReload = ref(false)
  /** the new items couldn't be loaded */
  const hasSyncFailed = ref(false)
  // Not the form's lock, because save already holds that one while it waits for refreshItems.
  const { runExclusive: refreshAlone } = useBusy()
  const goBackSoon = useDelayedBack(500)

  const { loaded, failed, load } = usePageData(async (): Promise<Partial<BotCourseDetail> | ServerReply | undefined> => {
    // A new course has nothing to load. The empty object still counts as loaded, so the form
    // starts blank.
    const course = id.value ? await loadCourse(id.value) : {}
    // The spread comes last, so a redirect in the server's own message replaces 'back'.
    return core.isServerReply(course) ? { redirect: 'back', ...course } : course
  })

  async function loadDetail() {
    const course = await load()
    if (!course)
      return
    const { title, cover, cover_url, items } = course
    // The path is what saveAll sends back. It also serves as the url when the server gives none.
    form.start({ title, cover: cover ? { path: cover, url: cover_url || cover } : undefined, rows: mapItems(items) })
  }

  /** Loads the items again. Unsaved changes of title and cover are kept. */
  const refreshItems = async () => await refreshAlone(async () => {
    hasSyncFailed.value = false
    // A rejected request becomes undefined and is then handled like a refusal.
    const course = await loadCourse(id.value, { quiet: true }).catch(() => undefined)
    if (!course || core.isServerReply(course)) {
      hasSyncFailed.value = true
      return false
    }
    // Read before the rows are replaced, so that the answer is about the user's edits and not
    // about the refresh.
    const isChanged = form.isChanged()
    list.start(mapItems(course.items))
    if (!isChanged)
      form.markSaved()
    // Cleared only after success, so a failed refresh is tried again on the next show or save.
    needReload.value = false
    return true
  }) ?? false

  const post = idempotentPost()

  // Title and cover arrive as JSON text. A new course is sent with id 0 and isn't marked as
  // repeatable, since repeating a creation could leave two courses.
  const saveCourse = createOnce(() => !id.value, async (course) => {
    const reply = await post<ServerReply>('member.botcourse.save', { id: id.value, ...JSON.parse(course) as object }, { mask: true, isRepeatable: id.value > 0 })
    if (isBotError(reply)) {
      core.report(reply)
      return false
    }
    // With id 0 and a reply of 15 the course gets id 15. An update whose reply has no id keeps the
    // present one.
    id.value = messagePayloadOf<{ id: number }>(reply).id || id.value
    if (!id.value)
      core.toast('保存失败')
    return id.value > 0
  })

  /** Saves the course with its items. False when something is missing or the server refuses. */
  async function saveAll(): Promise<boolean> {
    const error = form.validationError()
    if (error) {
      core.toast(error)
      return false
    }
    // Draft and items are taken before the requests, so that changes made while they run aren't
    // marked as saved.
    const draft = form.draft()
    const items = JSON.stringify(form.items())
    // This has to come before the items, whose request needs the id set here. If the items fail
    // afterwards the id stays, and the next attempt updates the same course.
    if (!await saveCourse(JSON.stringify({ title: form.title.value.trim(), cover: form.cover.value?.path ?? '' })))
      return false
    setTitle('编辑录播课')
    if (!await postBotData('member.botcourse.itemsSave', { course_id: id.value, items }, { mask: true }))
      return false
    form.markSaved(draft)
    return true
  }

  const save = () => form.runExclusive(async () => {
    // Imported items that aren't in the list yet would be missing from what saveAll sends, so a
    // failed refresh stops the save.
    if (needReload.value) {
      core.toast('正在同步导入的内容…', undefined, 'loading')
      if (!await refreshItems()) {
        core.toast('同步失败，请稍后重试')
        return
      }
    }
    if (!await saveAll())
      return
    core.toast('已保存', undefined, 'success')
    goBackSoon()
  })

  // The import needs the id of a saved course, and the later refresh replaces the rows, so
  // everything is saved before leaving.
  const openImport = () => form.runExclusive(async () => {
    if (!await saveAll())
      return
    needReload.value = true
    core.navito('botcourse/import', { course_id: id.value })
  })

  // The new row goes directly below the given one: index 2 inserts at 3. An image or video row is
  // inserted before its file is chosen.
  async function insertAfter(index: number) {
    const choice = await showActionSheet(['文本', '图片', '视频', '语音'])
    const kind = choice === undefined ? undefined : kinds[choice]
    if (!kind)
      return
    const row = list.insert(kind, index + 1)
    if (kind === 'image')
      await list.choose(row)
    else if (kind === 'video')
      await form.chooseVideo(row)
  }

  function toggleTeaser({ own }: MediaRow<ItemFacts>) {
    own.is_teaser = Number(!own.is_teaser)
  }

  onLoad((query) => {
    id.value = toInteger(query.id)
    void loadDetail()
  })
  // Does nothing when the page first opens, because needReload is still false then.
  onShow(() => {
    if (needReload.value && id.value)
      void refreshItems()
  })

  return { id, form, loaded, failed, loadDetail, needReload, hasSyncFailed, refreshItems, save, openImport, insertAfter, toggleTeaser }
}
