import { ref, type Ref } from 'vue'
import { onLoad } from '@/platform/pages'
import { storage } from '@/platform/storage'

/** The last one looks like the first and reminds managers of the long press. */
export const viewModes = { grid: '群成员', listaction: '管理员设置', longpress: '长按管理' } as const

type ViewMode = keyof typeof viewModes

const known = (mode: unknown): ViewMode => typeof mode === 'string' && Object.hasOwn(viewModes, mode) ? mode as ViewMode : 'grid'

/** How the members of this group are shown, remembered for each group. */
export function useViewMode(gid: Readonly<Ref<number>>, closeDialogs: () => void) {
  const viewMode = ref<ViewMode>('grid')
  const key = () => `group_member_view_mode_${gid.value}`

  onLoad(() => viewMode.value = known(storage.get(key())))

  function changeViewMode(mode: ViewMode) {
    closeDialogs()
    viewMode.value = mode
    try {
      storage.set(key(), mode)
    }
    catch (error) {
      console.warn('The view is not remembered:', error)
    }
  }

  return { viewMode, changeViewMode }
}
