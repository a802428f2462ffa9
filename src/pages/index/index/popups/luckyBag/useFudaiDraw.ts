/*
 * Decides when the lucky bag popup opens and runs the draw in it. `checkChance` opens it, `draw`
 * moves the status from "closed" through "opening" to "opened", `again` prepares the next bag and
 * `dismiss` closes the popup. Openings without a request are counted per member and day in the
 * storage. Replies may arrive late, so the state is tested again after waiting.
 */
import { onScopeDispose, reactive, toRefs } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { shapeOf } from '@/core/shapes'
import { isCovered } from '@/platform/overlays'
import { usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { isRecord } from '@/shared/values'
import { luckyBagName } from '@/utils/money/accountNames'
import { pause } from '@/utils/pause'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import { today } from '../today'
import type { FudaiInfo, FudaiPrize } from './luckyBag.dto'

/** ms between two checks */
const INTERVAL = 4000
/** ms for which the coin spins at least */
const MIN_SPIN = 900
const prize = shapeOf<FudaiPrize>()

interface DaysOpenings {
  /** date */
  d: string
  /** number of times */
  c: number
}

/** Offers the lucky bags that the member may open. The popup appears by itself up to a daily limit. */
export function useFudaiDraw(closed: () => void) {
  const { isOnTop } = usePage()
  const { uid } = core.userinfo
  const dailyKey = `fudaiPopup:daily:${uid}`
  const state = reactive({
    visible: false,
    /** "closed": a bag can be opened */
    status: 'closed' as 'closed' | 'opening' | 'opened' | 'no_chance',
    availableChances: 0,
    bgImage: '',
    assetName: luckyBagName(),
    prizeAmount: '0',
  })
  const post = idempotentPost(loadChances)
  let lastCheck = 0
  // Keeps a late reply from opening the popup once its scope has ended.
  let isGone = false
  onScopeDispose(() => isGone = true)

  function openingsToday(): number {
    const kept = storage.get<DaysOpenings>(dailyKey)
    // A count from another day reads as 0, and the next counted opening overwrites it.
    return kept?.d === today() ? kept.c : 0
  }

  /** `bypassThrottle`: the member has requested the popup. */
  async function checkChance({ bypassThrottle = false } = {}) {
    if (!uid || state.visible)
      return
    if (!bypassThrottle) {
      if (Date.now() - lastCheck < INTERVAL)
        return
      // Set before the test for overlays, so a check that finds the page covered also uses up the
      // interval. Requests by the member neither wait for it nor restart it.
      lastCheck = Date.now()
      if (isCovered())
        return
    }
    const info = await core.get<FudaiInfo>('redpacket/fudaiInfo', {}, { quiet: !bypassThrottle })
    // The member may have left, or another check may have opened the popup, while the request was
    // running.
    if (isGone || state.visible || !isOnTop() || info?.type !== 'success' || !info.enabled)
      return
    const { available_chances: chances, popup_daily_limit: limit = 1 } = info
    // With a limit of 2 the counts 0 and 1 still allow an opening, and 2 doesn't. Overlays are
    // tested a second time because one may have opened during the request.
    const mayDisturb = openingsToday() < limit && !isCovered()
    // On request the popup opens even without chances, and then shows "no_chance".
    if (!bypassThrottle && (chances <= 0 || !mayDisturb))
      return
    Object.assign(state, {
      visible: true,
      status: chances > 0 ? 'closed' : 'no_chance',
      availableChances: Math.max(0, chances),
      bgImage: info.background || '/static/images/fudai-draw-bg.png',
      assetName: luckyBagName(info.name),
    })
    if (!bypassThrottle)
      storage.set(dailyKey, { d: today(), c: openingsToday() + 1 } satisfies DaysOpenings)
  }

  async function loadChances() {
    const info = await core.get<FudaiInfo>('redpacket/fudaiInfo')
    // New figures are applied only to a closed bag, so a running draw or a shown prize isn't
    // disturbed.
    if (info?.type !== 'success' || state.status !== 'closed')
      return
    state.availableChances = Math.max(0, info.available_chances)
    again()
  }

  async function draw() {
    if (state.status === 'opening')
      return
    state.status = 'opening'
    // Waits for both: a reply after 200 ms is shown at 900 ms, one after 1500 ms at 1500. A failed
    // call becomes undefined, which differs from a refusal by the server.
    const [reply] = await Promise.all([
      post<ServerReply>('redpacket/fudaiDraw', {}).catch((error: unknown) => {
        if (!(error instanceof CallFailed))
          throw error
        return undefined
      }),
      pause(MIN_SPIN),
    ])
    if (reply?.type !== 'success') {
      state.status = 'closed'
      // Only a reply from the server leads to a message here; after a failed call the bag just
      // closes again.
      if (reply)
        core.toast(String(reply.message || '拆福袋失败，请重试'))
      return
    }
    // The prize is either in `message` or at the top of the reply.
    const { amount, asset_name, remaining_chances } = prize.take(isRecord(reply.message) ? reply.message : reply)
    state.prizeAmount = amount || '0'
    state.assetName = asset_name || state.assetName
    state.availableChances = remaining_chances
    state.status = 'opened'
  }

  function again() {
    state.status = state.availableChances > 0 ? 'closed' : 'no_chance'
  }

  function dismiss() {
    // A running draw can't be dismissed, so its result still has a popup to appear in.
    if (state.status === 'opening')
      return
    state.visible = false
    state.status = 'closed'
    closed()
  }

  return { ...toRefs(state), checkChance, draw, again, dismiss }
}
