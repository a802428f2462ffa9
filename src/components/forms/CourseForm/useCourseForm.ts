import { ref, shallowRef } from 'vue'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import type { Picture } from '@/core/uploads'
import { type KnownRow, type MediaRow, type MediaRowsOptions, useMediaRows } from '../MediaRows/useMediaRows'

interface CourseFormOptions<Own, Item> extends MediaRowsOptions<Own> {
  /** converts a row into the shape that is saved */
  itemOf: (row: MediaRow<Own>) => Item
}

/** The state of a course form. Leaving the page with unsaved changes asks for confirmation. */
export function useCourseForm<Own extends object, Item>({ itemOf, ...options }: CourseFormOptions<Own, Item>) {
  const title = ref('')
  const cover = shallowRef<Picture>()
  const list = useMediaRows<Own>(options)

  const items = () => list.rows.value.map(itemOf)
  const { written: draft, isChanged, markSaved, busy, runExclusive } = useUnsaved(
    () => ({ title: title.value.trim(), cover: cover.value?.path ?? '', items: items() }),
    () => list.running.value > 0,
  )

  function start(known: { title?: string, cover?: Picture, rows: KnownRow<Own>[] }) {
    title.value = known.title ?? ''
    cover.value = known.cover
    list.start(known.rows)
    markSaved()
  }

  /** The message that tells the member why the course can't be saved yet; undefined if it can. */
  const validationError = () => title.value.trim() ? list.validationError() : '请填写标题'

  async function chooseVideo(row: MediaRow<Own>) {
    await list.choose(row)
    if (!row.file && !row.upload)
      core.toast('视频选择失败')
  }

  return { title, cover, list, busy, runExclusive, items, draft, isChanged, markSaved, start, validationError, chooseVideo }
}

export type CourseForm<Own extends object = object> = Omit<ReturnType<typeof useCourseForm<Own, unknown>>, 'items'>
