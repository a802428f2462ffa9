import { core } from '@/core'
import { relaunch } from '@/core/openModes'

export function signOut(query: Record<string, string> = {}) {
  try {
    core.logout()
  }
  catch (error) {
    console.error('Signing out failed:', error)
  }
  core.navito('auth/index', query, relaunch)
}

export async function switchAccount() {
  if (await core.confirm('退出后需要重新登录', '切换账号'))
    signOut()
}
