import { core } from '@/core'
import { sessionStamp } from '@/core/credentials'
import { leaveApp } from '@/platform/device'
import { showFarewell } from '@/platform/launch'
import { qamsocket } from '@/qamsocket'
import { signOut } from '@/utils/signIn/signOut'

const readingTime = 1500

/** Leaves time to read why. Whoever has signed in anew meanwhile stays. */
export function signOutSoon() {
  const session = sessionStamp()
  setTimeout(() => {
    if (sessionStamp() === session)
      signOut({ act: 'login' })
  }, readingTime)
}

/** The member stays signed in for the next start. */
export async function closeApp() {
  const { name } = core.system
  if (!await core.confirm(`确定要退出${name}？`, `退出${name}`))
    return
  qamsocket.Logout()
  core.get('member/offline', { isOnline: 0 }, { quiet: true, keepalive: true }).catch(() => {})
  leaveApp(showFarewell)
}
