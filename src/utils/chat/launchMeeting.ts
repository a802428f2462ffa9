import { core } from '@/core'
import { copyText, openBrowser } from '@/platform/device'

/** milliseconds */
const APP_LAUNCH_TIMEOUT = 2000

/** Whether another app opens. The page then loses the focus or becomes hidden. */
function anotherAppOpens(): Promise<boolean> {
  return new Promise((resolve) => {
    const listening = new AbortController()
    const settle = (opened: boolean) => {
      listening.abort()
      resolve(opened)
    }
    window.addEventListener('blur', () => settle(true), listening)
    document.addEventListener('visibilitychange', () => settle(true), listening)
    setTimeout(settle, APP_LAUNCH_TIMEOUT, false)
  })
}

/** Copies a meeting's number and opens the meeting app. Resolves when the number is copied. */
export async function copyAndLaunchMeeting(meeting: string): Promise<void> {
  if (!/^\d{9,11}$/.test(meeting)) {
    core.toast('会议号格式无效')
    throw new Error('INVALID_MEETING_ID')
  }
  try {
    await copyText(meeting)
  }
  catch (error) {
    core.toast(`复制失败，请手动复制：${meeting}`)
    throw error instanceof Error && error.message ? error : new Error('CLIPBOARD_FAIL')
  }
  core.toast('会议号已复制')
  openMeeting(meeting)
}

async function openMeeting(meeting: string) {
  const opened = anotherAppOpens()
  openBrowser(`wemeet://page/inmeeting?meeting_code=${meeting}`)
  if (!await opened)
    core.toast('未检测到腾讯会议 App，会议号已复制')
}
