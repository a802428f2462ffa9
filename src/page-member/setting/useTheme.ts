import { reactive } from 'vue'
import { core } from '@/core'
import { CLIENT_SETTINGS_KEY } from '@/core/storageKeys'
import { colorName, GroupNameColorList } from './themeColors'

/** The app's theme, which is stored on this phone only. */
export function useTheme() {
  // The selection stays while the page is open, even if it isn't saved.
  const { groupNameColor = '' } = core.clientSet
  const picked = reactive({
    actcolor: core.style.actcolor,
    navbg: core.style.navbg,
    groupNameColor: colorName(GroupNameColorList, groupNameColor) ? groupNameColor : '',
  })

  function saveTheme() {
    const { actcolor, navbg, groupNameColor } = picked
    core.style = { ...core.style, actcolor, navbg, footbg: navbg }
    core.cacheclear()
    core.clientSet = { ...core.clientSet, groupNameColor }
    core.cacheset(CLIENT_SETTINGS_KEY, core.clientSet)
    core.toast('设置成功！', 'home', 'success')
  }

  return { picked, saveTheme }
}
