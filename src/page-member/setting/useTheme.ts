import { reactive } from 'vue'
import { core } from '@/core'
import { clientSettingsKey } from '@/core/storedKeys'
import { GroupNameColorList, nameOf } from './themeColors'

/** The look of the app on this phone; the server never hears of it. */
export function useTheme() {
  // What was picked stays while the page is open, saved or not. A colour outside the lists stays until another is picked.
  const { groupNameColor = '' } = core.clientSet
  const picked = reactive({
    actcolor: core.style.actcolor,
    navbg: core.style.navbg,
    groupNameColor: nameOf(GroupNameColorList, groupNameColor) ? groupNameColor : '',
  })

  function saveTheme() {
    const { actcolor, navbg, groupNameColor } = picked
    core.style = { ...core.style, actcolor, navbg, footbg: navbg }
    core.cacheclear()
    core.clientSet = { ...core.clientSet, groupNameColor }
    core.cacheset(clientSettingsKey, core.clientSet)
    core.toast('设置成功！', 'home', 'success')
  }

  return { picked, saveTheme }
}
