import { onScopeDispose, shallowRef } from 'vue'
import type { AdvertiserCard, AdvertiserSlot } from '@/components/adverts/AdvertiserRow/advertiserRow.dto'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { useEvent } from '@/platform/events'
import { onHide, onShow } from '@/platform/pages'
import { isRecord } from '@/shared/values'
import { nestedPayloadOf } from '@/utils/requests/replyPayload'
import { useDelay } from './useDelay'

const MAX_CARDS = 20
const MAX_EXCLUDED = 100
const INTERVAL = 5000
const RETRY_INTERVAL = 500
const MAX_RETRIES = 6

/** Shows advertisers' cards one after the other while the page is visible. `route` is the route of the page's slot. */
export function useAdvertiserCards(route: string) {
  const card = shallowRef<AdvertiserCard>()
  let shownUids: number[] = []
  let active = true
  let paused = false
  /** permanently: neither a pause nor a sign-in starts it again */
  let finished = false
  let requesting = false
  let retries = 0
  let rotations = 0
  let delay = INTERVAL
  const { isPending, restart, cancel } = useDelay(loadWhenReady, () => delay)

  function wait(milliseconds: number) {
    delay = milliseconds
    if (active && !paused)
      restart()
  }

  function loadWhenReady() {
    if (!active || paused || finished || requesting || isPending.value)
      return
    if (core.userinfo.uid > 0)
      void next()
    else
      retry()
  }

  /** The member may still be signing in, or the slot may open shortly. */
  function retry() {
    active = retries++ < MAX_RETRIES
    wait(RETRY_INTERVAL)
  }

  async function next() {
    requesting = true
    try {
      const reply = await core.get<ServerReply>(route, { exclude: shownUids.join(',') }, { quiet: true })
      requesting = false
      handleReply(reply)
    }
    catch (error) {
      if (!(error instanceof CallFailed))
        throw error
      // No message: the request is repeated when the page is shown again.
      active = false
    }
    finally {
      requesting = false
    }
  }

  function handleReply(reply: unknown) {
    if (!isRecord(reply) || reply.type === 'error') {
      active = false
      return
    }
    const { visible, card: found } = nestedPayloadOf<AdvertiserSlot>(reply)
    if (!visible)
      return retry()
    if (found?.uid) {
      retries = 0
      card.value = found
      shownUids = [...shownUids, found.uid].slice(-MAX_EXCLUDED)
    }
    finished = !found?.uid || ++rotations >= MAX_CARDS
    if (!finished)
      wait(INTERVAL)
  }

  function resume() {
    if (paused || finished || requesting || isPending.value)
      return
    if (!active)
      retries = 0
    active = true
    loadWhenReady()
  }

  onShow(() => {
    paused = false
    resume()
  })
  onHide(() => {
    paused = true
    cancel()
  })
  useEvent('userLogin', () => {
    cancel()
    retries = 0
    resume()
  })
  onScopeDispose(() => {
    active = false
    paused = true
  })

  return card
}
