/*
 * Shows advertiser cards one after another beside a moment. `start` requests the first card;
 * `showCard` stores it and restarts the delay, which calls `next` again. `active` ends the
 * rotation for good, while `paused` only suspends it between hiding and showing the page, and
 * `requesting` keeps two requests from overlapping.
 */
import { onScopeDispose, shallowRef } from 'vue'
import type { AdvertiserCard, AdvertiserSlot } from '@/components/adverts/AdvertiserRow/advertiserRow.dto'
import { useDelay } from '@/composables/useDelay'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onHide, onShow } from '@/platform/pages'
import { isRefused, nestedPayloadOf } from '@/utils/requests/replyPayload'

const MAX_CARDS = 20
/** ms between two cards */
const INTERVAL = 5000
const MAX_EXCLUDED = 100

/** Rotates the cards of advertisers while the page is visible. Call `start` once the moment's author is known. */
export function useMomentAd() {
  const card = shallowRef<AdvertiserCard>()
  let shown: number[] = []
  let author = 0
  let rotations = 0
  let active = false
  let paused = false
  let requesting = false
  const rest = useDelay(next, INTERVAL)

  function start(uid: number) {
    if (!core.userinfo.uid || active || rotations)
      return
    author = uid
    active = true
    void next()
  }

  async function next() {
    rest.cancel()
    if (!active || paused || requesting)
      return
    requesting = true
    try {
      const reply = await core.get<ServerReply>('advertiser/momentAdSlot', { exclude: shown.join(','), moment_uid: author }, { quiet: true })
      showCard(reply)
    }
    catch {
      // Not reported: the next card is requested when the page is shown again.
    }
    finally {
      requesting = false
    }
  }

  function showCard(reply: unknown) {
    const { visible, card: found } = nestedPayloadOf<AdvertiserSlot>(reply)
    if (isRefused(reply) || !visible) {
      active = false
      card.value = undefined
      return
    }
    if (!found?.uid) {
      active = false
      return
    }
    card.value = found
    // Sent as `exclude` with the next request. With 100 ids held, one more pushes out the oldest.
    shown = [...shown, found.uid].slice(-MAX_EXCLUDED)
    // The twentieth card makes this 20 < 20, so it stays visible but no further one is requested.
    // If the scope was disposed during the request, `active` is already false and stays so.
    active &&= ++rotations < MAX_CARDS
    if (active && !paused)
      rest.restart()
  }

  onShow(() => {
    paused = false
    void next()
  })
  onHide(() => {
    paused = true
    rest.cancel()
  })
  onScopeDispose(() => { active = false })

  return { card, start }
}
