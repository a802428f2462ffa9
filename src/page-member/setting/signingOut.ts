import { core } from '@/core'
import { sessionStamp } from '@/core/credentials'
import { leaveApp } from '@/platform/device'
import { showClosedScreen } from '@/platform/launch'
import { qamsocket } from '@/qamsocket'
import { signOut } from '@/utils/signIn/signOut'

/** ms to read the message before the member is signed out */
const READING_TIME = 1500

/** Signs out after a delay, unless the member has signed in again meanwhile. */
export function signOutSoon() {
  const session = sessionStamp()
  setTimeout(() => {
    if (sessionStamp() === session)
      signOut({ act: 'login' })
  }, READING_TIME)
}

/** Closes the app. The member stays signed in. */
export async function closeApp() {
  const { name } = core.system
  if (!await core.confirm(`确定要退出${name}？`, `退出${name}`))
    return
  qamsocket.Logout()
  core.get('member/offline', { isOnline: 0 }, { quiet: true, keepalive: true }).catch(() => {})
  leaveApp(showClosedScreen)
}
