import { ref, type Ref } from 'vue'
import { onLoad } from '@/platform/pages'
import { storage } from '@/platform/storage'

/** `longpress` looks like `grid`; it only tells managers that they can long-press a member. */
export const viewModes = { grid: '群成员', listaction: '管理员设置', longpress: '长按管理' } as const

type ViewMode = keyof typeof viewModes

const toViewMode = (mode: unknown): ViewMode => typeof mode === 'string' && Object.hasOwn(viewModes, mode) ? mode as ViewMode : 'grid'

/** The layout of the member list, saved for each group. */
export function useViewMode(gid: Readonly<Ref<number>>, closeDialogs: () => void) {
  const viewMode = ref<ViewMode>('grid')
  const key = () => `group_member_view_mode_${gid.value}`

  onLoad(() => viewMode.value = toViewMode(storage.get(key())))

  function changeViewMode(mode: ViewMode) {
    closeDialogs()
    viewMode.value = mode
    try {
      storage.set(key(), mode)
    }
    catch (error) {
      console.warn('Saving the view mode failed:', error)
    }
  }

  return { viewMode, changeViewMode }
}
