import { core } from '@/core'
import { getAuthorizes } from '@/core/startup'
import { openAppSettings } from '@/platform/device'
import { useEvent } from '@/platform/events'

declare module '@/platform/events' {
  interface AppEvents {
    /** The member wants to change the permissions of the app. */
    openSettings: void
  }
}

export function useAppSettings() {
  useEvent('openSettings', async () => {
    if (await openAppSettings())
      await getAuthorizes()
    else
      core.toast('请在浏览器的网站设置中管理权限')
  })
}
