import { onScopeDispose, shallowRef } from 'vue'
import type { AdvertiserCard } from '@/components/AdvertiserRow/record'
import { core } from '@/core'
import { isRecord, toInteger } from '@/core/values'
import { onHide, onShow } from '@/platform/pages'

const mostCards = 20
const interval = 5000
const mostExcluded = 100

/** Cards of advertisers, one after the other, while the page shows. `start` once the author is known. */
export function useMomentAd() {
  const card = shallowRef<AdvertiserCard>()
  let shown: number[] = []
  let author = 0
  let rotations = 0
  let active = false
  let paused = false
  let requesting = false
  let timer: ReturnType<typeof setTimeout> | undefined

  function start(uid: number) {
    if (!core.userinfo.uid || active || rotations)
      return
    author = uid
    active = true
    void next()
  }

  async function next() {
    clearTimeout(timer)
    if (!active || paused || requesting)
      return
    requesting = true
    try {
      const reply = await core.get('advertiser/momentAdSlot', { exclude: shown.join(','), moment_uid: author }, { quiet: true })
      take(reply)
    }
    catch {
      // Nothing to tell anybody: the next showing of the page asks again.
    }
    finally {
      requesting = false
    }
  }

  function take(reply: unknown) {
    const slot = isRecord(reply) && isRecord(reply.redirect) ? reply.redirect : reply
    if (!isRecord(reply) || !isRecord(slot) || reply.type === 'error' || !slot.visible) {
      active = false
      card.value = undefined
      return
    }
    const found = slot.card as AdvertiserCard | undefined
    if (!found?.uid) {
      active = false
      return
    }
    card.value = found
    shown = [...shown, toInteger(found.uid)].slice(-mostExcluded)
    active &&= ++rotations < mostCards
    if (active && !paused)
      timer = setTimeout(next, interval)
  }

  onShow(() => {
    paused = false
    void next()
  })
  onHide(() => {
    paused = true
    clearTimeout(timer)
  })
  onScopeDispose(() => {
    active = false
    clearTimeout(timer)
  })

  return { card, start }
}
