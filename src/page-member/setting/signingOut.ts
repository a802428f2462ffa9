import { core } from '@/core'
import { sessionStamp } from '@/core/credentials'
import { relaunch } from '@/core/openModes'
import { leaveApp } from '@/platform/device'
import { qamsocket } from '@/qamsocket'

const readingTime = 1500

function signOut(query: Record<string, string> = {}) {
  try {
    core.logout()
  }
  catch (error) {
    console.error('Signing out failed:', error)
  }
  core.navito('auth/index', query, relaunch)
}

/** Leaves time to read why. Whoever has signed in anew meanwhile stays. */
export function signOutSoon() {
  const session = sessionStamp()
  setTimeout(() => {
    if (sessionStamp() === session)
      signOut({ act: 'login' })
  }, readingTime)
}

export async function switchAccount() {
  if (await core.confirm('退出后需要重新登录', '切换账号'))
    signOut()
}

/** The member stays signed in for the next start. */
export async function closeApp() {
  const { name } = core.system
  if (!await core.confirm(`确定要退出${name}？`, `退出${name}`))
    return
  qamsocket.Logout()
  core.get('member/offline', { isOnline: 0 }, { quiet: true }).catch(() => {})
  leaveApp()
}
