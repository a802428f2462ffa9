/*
 * Sends a manager's changes of a material to the server and opens the page for editing or creating
 * one. Menu actions and creation share one `runExclusive`. Pinning and deleting ask for
 * confirmation first. The list changes after the server has accepted: a deleted material is taken
 * out of it, while pinning and refreshing reload it from the top.
 */
import { ref, type Ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { holdMask } from '@/core/loadingMask'
import type { MaterialItem } from '@/utils/materialForward/materialForward.dto'
import { askLibrary } from '../library'

interface Library {
  mid: Readonly<Ref<number>>
  refreshFromTop: () => unknown
  remove: (id: number) => void
}

export type MaterialAction = 'top' | 'untop' | 'edit' | 'refresh' | 'delete'

/** The actions of a group's managers on its materials. */
export function useManaging({ mid, refreshFromTop, remove }: Library) {
  /** id of the material whose menu is open */
  const menuOf = ref<number>()
  const { runExclusive } = useBusy()

  function toggleMenu(id: number) {
    // With the menu of 5 open, 5 closes it and 7 moves it to the other material.
    menuOf.value = menuOf.value === id ? undefined : id
  }

  const act = (action: MaterialAction, { id }: MaterialItem) => runExclusive(async () => {
    menuOf.value = undefined
    if (action === 'edit')
      await openEditor(id)
    else if (action === 'refresh')
      await refresh(id)
    else if (action === 'delete')
      await discard(id)
    else
      await pin(id, action)
  })

  async function pin(id: number, type: 'top' | 'untop') {
    const undo = type === 'untop' ? '取消' : ''
    // Without a confirmation no request is sent. After a refusal `askLibrary` has already shown
    // the reason, so nothing more is said here.
    if (!await core.confirm(`确定要${undo}置顶这条素材吗？`, '提示') || !await askLibrary('topattachment', { id, type }, `${undo}置顶失败`))
      return
    core.toast(`${undo}置顶成功`)
    refreshFromTop()
  }

  async function refresh(id: number) {
    if (!await askLibrary('refreshattachment', { id }, '刷新失败'))
      return
    core.toast('刷新成功')
    refreshFromTop()
  }

  async function discard(id: number) {
    if (!await core.confirm('确定要删除这条素材吗？', '提示'))
      return
    const release = holdMask('删除中...')
    // `finally` removes the mask even if the request throws.
    const isDeleted = await askLibrary('deleteattachment', { id }, '删除失败').finally(release)
    if (!isDeleted)
      return
    remove(id)
    core.toast('删除成功')
  }

  // The editor opens after the server has agreed. Without an id it gets 0.
  async function openEditor(id = 0) {
    if (await askLibrary('checkattachmentcount', { mid: mid.value }, '暂时无法发布素材'))
      core.navito('material/post', { mid: mid.value, id })
  }

  const toCategory = () => core.navito('material/category', { mid: mid.value })

  return { menuOf, toggleMenu, act, createMaterial: () => runExclusive(openEditor), toCategory }
}
