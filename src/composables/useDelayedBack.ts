import { core } from '@/core'
import { usePage } from '@/platform/pages'
import { useDelay } from './useDelay'

/** Goes back once the member has seen that something is done, unless they have gone on. */
export function useDelayedBack(delay: number) {
  const { isOnTop } = usePage()
  return useDelay(() => isOnTop() && core.back(), delay).restart
}
