import { ignoreSecondTap } from '@/platform/secondTap'
import { showToast } from '@/platform/ui'
import { dropMask } from './loadingMask'

function durationOf(text: string): number {
  if (text.length > 30)
    return 5000
  return text.length > 10 ? 2500 : 1200
}

/** Shows the member a short text. Returns how long it stays, in milliseconds. */
export function showShortMessage(text: string, type?: string): number {
  dropMask()
  // The form may be empty again, and an error about that would replace the success.
  if (type === 'success')
    ignoreSecondTap('[type=submit]')
  const duration = durationOf(text)
  if (text)
    showToast({ text, duration, icon: (type === 'success' || type === 'loading') && text.length <= 7 ? type : 'none', isResult: type !== 'error' && type !== 'loading' })
  return duration
}
