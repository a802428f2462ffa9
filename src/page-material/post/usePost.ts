/*
 * Holds the state of the form that creates or edits a group's material. On load, a non-zero `id`
 * fetches the existing material and fills in text, category and media rows, while a non-zero `mid`
 * fetches the categories to choose from. `draft` gathers the state into one object, which is both
 * the body of a submission and what `useUnsaved` gets to look at. A submission is validated first,
 * then posted under a mask, and finished only on success.
 */
import { computed, ref, shallowRef } from 'vue'
import { useMediaRows } from '@/components/forms/MediaRows/useMediaRows'
import { usePageData } from '@/composables/usePageData'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import { holdMask } from '@/core/loadingMask'
import { onLoad } from '@/platform/pages'
import { showActionSheet } from '@/platform/ui'
import { toInteger } from '@/shared/values'
import type { LibraryReply, LoadedMaterial, MaterialCategory, MaterialDraft } from '@/utils/materialForward/materialForward.dto'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import { askLibrary, dataOr, fetchCategories } from '../library'
import { mediaOf, rowsOf } from './media'

const MAX_MEDIA = 9
/**
 * Heads the category list and fills in for a missing choice in `draft`, which then has the `cid`
 * -1. Validation still refuses a form without a chosen category.
 */
const all: MaterialCategory = { id: -1, name: '全部' }
/**
 * Must keep the order of the entries in the action sheet, as the chosen index is looked up here: 1
 * gives 'video'.
 */
const kinds = ['image', 'video', 'file'] as const

/** Creates or edits a material of a group. */
export function usePost() {
  const mid = ref(0)
  /** 0 for a new material */
  const id = ref(0)
  const content = ref('')
  const categories = shallowRef([all])
  const category = shallowRef<MaterialCategory>()
  // -1 while nothing is chosen, or if the chosen category isn't in the list, for example before
  // the categories have arrived.
  const catIndex = computed(() => categories.value.findIndex(({ id }) => id === category.value?.id))
  const list = useMediaRows({ resfrom: 'group-material', most: MAX_MEDIA })
  // Created once for the form, so that repeated attempts to publish a new material share it. Edits
  // go through `core.post`.
  const post = idempotentPost()

  const { loaded, failed, load } = usePageData(async () =>
    dataOr(await core.get<LibraryReply<LoadedMaterial>>('groupmaterial/getattachment', { id: id.value }), '素材不存在或已删除'))

  async function getAttachment() {
    const material = await load()
    if (!material)
      return
    content.value = material.content
    category.value = { id: material.cid, name: material.category }
    list.start(rowsOf(material.media))
    // The loaded values become the saved state, so that filling the form doesn't pass for a change
    // by the member.
    unsaved.markSaved()
  }

  async function showUploadSheet() {
    if (list.room.value <= 0) {
      core.toast(`最多上传${MAX_MEDIA}个素材`)
      return
    }
    const choice = await showActionSheet(['上传图片', '上传视频', '上传文件'])
    const kind = choice === undefined ? undefined : kinds[choice]
    if (kind)
      await list.add(kind)
  }

  const hasPendingCover = computed(() => list.rows.value.some(({ coverUpload }) => coverUpload))
  const submitText = computed(() => {
    if (hasPendingCover.value)
      return '封面上传中...'
    if (list.running.value)
      return '素材上传中...'
    return id.value ? '保存编辑' : '立即发布'
  })

  function validationError(): string | undefined {
    if (hasPendingCover.value)
      return '视频封面仍在上传，请稍候'
    // Text or media alone is enough, but text of spaces only doesn't count.
    if (!content.value.trim() && !list.rows.value.length)
      return '请输入文字或上传素材'
    return list.validationError() ?? (category.value ? undefined : '请选择发布分类')
  }

  function draft(): MaterialDraft {
    const media = mediaOf(list.rows.value)
    const chosen = category.value ?? all
    // The first medium sets the type of the whole material; without media it is 'text'.
    return { id: id.value, mid: mid.value, cid: chosen.id, content: content.value, category: chosen, media, type: media[0]?.type ?? 'text' }
  }

  const unsaved = useUnsaved(draft, () => list.running.value > 0)
  const { busy, runExclusive } = unsaved

  const submit = () => runExclusive(async () => {
    const error = validationError()
    if (error) {
      core.toast(error)
      return
    }
    const release = holdMask('提交中...')
    if (await askLibrary('saveattachment', draft(), '发布失败，请重试', id.value ? core.post : post).finally(release))
      unsaved.finish('发布成功,等待审核')
  })

  onLoad((query) => {
    mid.value = toInteger(query.mid)
    id.value = toInteger(query.id)
    // Comes after both ids are set, because they are part of the draft.
    unsaved.markSaved()
    if (id.value)
      void getAttachment()
    // If no categories come back, the list is just `all`.
    if (mid.value)
      void fetchCategories(mid.value).then(found => categories.value = [all, ...found ?? []])
  })

  return {
    id,
    content,
    categories,
    category,
    catIndex,
    list,
    isReady: computed(() => !id.value || loaded.value),
    failed,
    getAttachment,
    showUploadSheet,
    submitText,
    isSubmitDisabled: computed(() => busy.value || list.running.value > 0),
    submit,
  }
}
