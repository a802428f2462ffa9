import { onScopeDispose, shallowRef } from 'vue'
import type { AdvertiserCard, AdvertiserSlot } from '@/components/adverts/AdvertiserRow/advertiserRow.dto'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { isRecord } from '@/shared/values'
import { useEvent } from '@/platform/events'
import { onHide, onShow } from '@/platform/pages'
import { nestedPayloadOf } from '@/utils/requests/replyPayload'
import { useDelay } from './useDelay'

const MOST_CARDS = 20
const MOST_EXCLUDED = 100
const INTERVAL = 5000
const RETRY_INTERVAL = 500
const MOST_RETRIES = 6

/** Cards of advertisers, one after the other, while the page shows. `route` names the page's slot. */
export function useAdvertiserCards(route: string) {
  const card = shallowRef<AdvertiserCard>()
  let shownUids: number[] = []
  let active = true
  let paused = false
  /** for good: neither a pause nor a sign-in begins anew */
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

  /** The viewer may be signing in, or the slot open in a moment. */
  function retry() {
    active = retries++ < MOST_RETRIES
    wait(RETRY_INTERVAL)
  }

  async function next() {
    requesting = true
    try {
      const reply = await core.get(route, { exclude: shownUids.join(',') }, { quiet: true })
      requesting = false
      take(reply)
    }
    catch (error) {
      if (!(error instanceof CallFailed))
        throw error
      // Nothing to tell anybody: the next showing of the page asks again.
      active = false
    }
    finally {
      requesting = false
    }
  }

  function take(reply: unknown) {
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
      shownUids = [...shownUids, found.uid].slice(-MOST_EXCLUDED)
    }
    finished = !found?.uid || ++rotations >= MOST_CARDS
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
