import { core } from '@/core'
import { usePage } from '@/platform/pages'
import { useDelay } from './useDelay'

/** Goes back after a delay in ms, so that the member can see the result, unless they have left the page. */
export function useDelayedBack(delay: number) {
  const { isOnTop } = usePage()
  return useDelay(() => isOnTop() && core.back(), delay).restart
}
