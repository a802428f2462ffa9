import { ref } from 'vue'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import { emit } from '@/platform/events'
import { onLoad } from '@/platform/pages'
import { toInteger } from '@/shared/values'
import type { MaterialCategory } from '@/utils/materialForward/materialForward.dto'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import { askLibrary, fetchCategories } from '../library'

const MAX_NAME_LENGTH = 8
const ALL_CATEGORY_NAME = '全部'

/** `key` identifies a row in the list, because new categories have no id yet. */
interface CategoryRow extends MaterialCategory {
  key: number
}

let lastKey = 0
const rowOf = ({ id, name }: MaterialCategory): CategoryRow => ({ key: ++lastKey, id, name })

export const isPinned = ({ name }: MaterialCategory) => name === ALL_CATEGORY_NAME

/** Edits the categories of a library. All changes are saved together. */
export function useCategories() {
  let mid = 0
  const newCategoryName = ref('')
  const categories = ref<CategoryRow[]>([])
  const loaded = ref(false)
  const failed = ref(false)
  const post = idempotentPost(findAdded)
  /**
   * Ids of deleted categories. They are sent explicitly, so that saving keeps categories that others have added
   * meanwhile.
   */
  const removed: number[] = []
  const unsaved = useUnsaved(() => [newCategoryName.value.trim(), categories.value])
  const { busy: saving, runExclusive } = unsaved

  async function loadCategories() {
    failed.value = false
    const found = await fetchCategories(mid).catch(() => undefined)
    loaded.value = !!found
    failed.value = !found
    if (!found)
      return
    const known = [{ id: -1, name: ALL_CATEGORY_NAME }, ...found].map(rowOf)
    // The member may have added some meanwhile.
    const added = categories.value.filter(({ name }) => !known.some(category => category.name === name))
    categories.value = known
    unsaved.markSaved()
    categories.value = [...known, ...added]
  }

  /** After a lost answer the added categories may exist. With their ids, the next save doesn't add them again. */
  async function findAdded() {
    const found = await fetchCategories(mid)
    for (const row of categories.value)
      row.id ||= found?.find(({ name }) => name === row.name)?.id ?? 0
  }

  function addCategory() {
    const name = newCategoryName.value.trim()
    if (!name)
      return core.toast('请输入分类名称')
    if (name.length > MAX_NAME_LENGTH)
      return core.toast(`名称太长了，建议${MAX_NAME_LENGTH}字以内`)
    if (categories.value.some(category => category.name === name))
      return core.toast('该分类已存在')
    categories.value.push(rowOf({ id: 0, name }))
    newCategoryName.value = ''
    core.toast('添加成功，记得点击保存')
  }

  async function removeCategory(row: CategoryRow) {
    if (!await core.confirm(`确定要删除分类【${row.name}】吗？删除后该分类下的素材可能无法按分类筛选。`, '确认删除', { ask: true }))
      return
    categories.value = categories.value.filter(({ key }) => key !== row.key)
    if (row.id > 0)
      removed.push(row.id)
  }

  /** Whether a row can be moved up (-1) or down (1). "全部" always stays first. */
  function canMove(index: number, by: number): boolean {
    const first = categories.value.findIndex(isPinned)
    return by < 0 ? index > first + 1 : index < categories.value.length - 1
  }

  function moveMenu(index: number, by: number) {
    const [row] = categories.value.splice(index, 1)
    categories.value.splice(index + by, 0, row!)
  }

  const saveData = () => runExclusive(async () => {
    const rows = categories.value.map(({ id, name }) => ({ id, name }))
    if (!await askLibrary('savecategories', { mid, categories: rows, removed }, '保存失败', rows.some(({ id }) => !id) ? post : core.post))
      return
    emit('CategoryUpdate')
    unsaved.finish('保存成功')
  })

  onLoad((query) => {
    mid = toInteger(query.mid)
    void loadCategories()
  })

  return { newCategoryName, categories, loaded, failed, saving, loadCategories, addCategory, removeCategory, canMove, moveMenu, saveData }
}
