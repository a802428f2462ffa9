/*
 * Loads the friend news whenever the page is shown or 'SRmakefriend' arrives, and announces the
 * number of new requests to the rest of the app.
 */
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import { emit, useEvent } from '@/platform/events'
import { onShow } from '@/platform/pages'
import type { FriendNews } from './friendNews.dto'

export function useNews() {
  const { data, failed, load } = usePageData(() => core.get<FriendNews>('friend/news'))

  async function initData() {
    // A load without a result counts as 0 and announces nothing.
    const { revote = 0 } = await load() ?? {}
    if (revote > 0)
      emit('PEviewfriend', { total: revote })
  }

  onShow(initData)
  useEvent('SRmakefriend', initData)
  return { data, failed, initData }
}
