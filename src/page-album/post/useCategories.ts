import { ref } from 'vue'
import type { MomentCategory } from '@/components/moments/moment/moment.dto'
import { core } from '@/core'
import { showModal } from '@/platform/ui'
import { idempotentPost } from '@/utils/requests/idempotentPost'

interface CategoriesReply {
  status?: string
  data?: MomentCategory[]
}

const MAX_NAME_LENGTH = 10

/** The member's own categories, and the one chosen for the new moment. */
export function useCategories() {
  const categoryList = ref<MomentCategory[]>([])
  /** 0 for none */
  const cid = ref(0)
  const isEditMode = ref(false)
  /** The server's list has arrived. Until then there is no order to save. */
  let loaded = false
  /** The server may have a category that the list lacks. Saving the list would delete it. */
  let isIncomplete = false
  let adding: Promise<unknown> = Promise.resolve()
  const post = idempotentPost(initCategory)

  async function initCategory() {
    const { data } = await core.get<CategoriesReply>('album/categorieslist')
    if (!Array.isArray(data))
      return
    // A new order may not have been saved yet. New categories come last.
    const order = categoryList.value.map(({ id }) => id)
    const placeOf = ({ id }: MomentCategory) => order.includes(id) ? order.indexOf(id) : order.length
    categoryList.value = data.map(({ id, name }) => ({ id, name })).sort((one, other) => placeOf(one) - placeOf(other))
    loaded = true
    isIncomplete = false
  }

  /** Saves the list, if need be without one of its categories. */
  async function save(deleted?: number): Promise<boolean> {
    await adding
    if (isIncomplete)
      await initCategory()
    if (isIncomplete)
      return false
    const categories = categoryList.value.filter(({ id }) => id !== deleted)
    const reply = await core.post<CategoriesReply>('album/savecategoriessort', { categories, savecategoriessort: true })
    return reply.status === 'success'
  }

  async function saveCategorySort() {
    if (loaded)
      core.toast(await save() ? '保存成功' : '保存失败')
  }

  /** Adds a category, or renames the one that is chosen. */
  async function doAddCategory() {
    const id = cid.value
    const { confirmed, text } = await showModal({
      title: '添加朋友圈分类',
      editable: true,
      content: categoryList.value.find(category => category.id === id)?.name,
      placeholder: '请输入分类名称(如: 生活、工作)',
      maxlength: MAX_NAME_LENGTH,
    })
    if (!confirmed)
      return
    const name = text.trim()
    if (!name) {
      core.toast('请输入分类名称')
      return doAddCategory()
    }
    isIncomplete ||= !id
    const sending = post<CategoriesReply>('album/savecategories', { savecategories: 'true', id, name }, { isRepeatable: id > 0 })
    adding = sending.catch(() => {})
    const reply = await sending
    if (reply.status !== 'success') {
      core.toast('添加失败')
      return
    }
    core.toast('添加成功', undefined, 'success')
    categoryList.value = categoryList.value.map(category => category.id === id ? { id, name } : category)
    // The reply doesn't contain the new category's id.
    await initCategory()
  }

  async function deleteCategory({ id, name }: MomentCategory) {
    if (!loaded || !await core.confirm(`确定要删除分类“${name}”吗？`, '提示', { ask: true }))
      return
    if (!await save(id)) {
      core.toast('保存失败')
      return
    }
    categoryList.value = categoryList.value.filter(category => category.id !== id)
    if (cid.value === id)
      cid.value = 0
    core.toast('已删除')
  }

  function tap(category: MomentCategory) {
    if (isEditMode.value)
      void deleteCategory(category)
    else
      cid.value = cid.value === category.id ? 0 : category.id
  }

  void initCategory()
  return { categoryList, cid, isEditMode, saveCategorySort, doAddCategory, tap }
}

export type Categories = ReturnType<typeof useCategories>
