import { core } from '@/core'
import { leaveLater, usePage } from '@/platform/pages'

/** Goes back after a delay in ms, so that the member can see the result, unless they have left the page. */
export function useDelayedBack(delay: number) {
  const { page, isOnTop } = usePage()
  return () => leaveLater(page.id, delay, () => isOnTop() && core.back())
}
