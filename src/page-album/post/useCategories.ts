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
  const post = idempotentPost(initCategory)

  async function initCategory() {
    const { data } = await core.get<CategoriesReply>('album/categorieslist')
    if (!Array.isArray(data))
      return
    categoryList.value = data.map(({ id, name }) => ({ id, name }))
    loaded = true
  }

  async function save(list: MomentCategory[]): Promise<boolean> {
    const reply = await core.post<CategoriesReply>('album/savecategoriessort', { categories: list, savecategoriessort: true })
    return reply.status === 'success'
  }

  async function saveCategorySort() {
    if (loaded)
      core.toast(await save(categoryList.value) ? '保存成功' : '保存失败')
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
    const reply = await post<CategoriesReply>('album/savecategories', { savecategories: 'true', id, name }, { isRepeatable: id > 0 })
    if (reply.status !== 'success') {
      core.toast('添加失败')
      return
    }
    core.toast('添加成功', undefined, 'success')
    // The reply doesn't contain the new category's id.
    await initCategory()
  }

  async function deleteCategory({ id, name }: MomentCategory) {
    if (!loaded || !await core.confirm(`确定要删除分类“${name}”吗？`, '提示'))
      return
    const left = categoryList.value.filter(category => category.id !== id)
    if (!await save(left)) {
      core.toast('保存失败')
      return
    }
    categoryList.value = left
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
