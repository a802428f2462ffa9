/*
 * Fetches the promoted members for the popup once the member is signed in and nothing is pending,
 * then shows them when other overlays are gone. `onShow` and the `isPending` watcher both lead to
 * the delayed attempt, and `isRequested` limits it to one request per instance. The cards kept
 * from that reply let `show` reopen the popup without asking again, until following them all sets
 * `isDone`.
 */
import { ref, watch } from 'vue'
import type { AdvertiserCard } from '@/components/adverts/AdvertiserRow/advertiserRow.dto'
import { useBusy } from '@/composables/useBusy'
import { useDelay } from '@/composables/useDelay'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { emit } from '@/platform/events'
import { whenUncovered } from '@/platform/overlays'
import { onShow } from '@/platform/pages'
import { toInteger } from '@/shared/values'
import { nestedPayloadOf } from '@/utils/requests/replyPayload'

interface AdPopup { visible?: boolean | number, title?: string, cards?: AdvertiserCard[] }

interface Followed {
  followed?: number | string
  results?: { ok?: boolean | number, uid: number | string, follow_status?: number | string }[]
}

/** ms */
const FIRST_DELAY = 800
const RETRY_DELAY = 500
/** The popup needs a signed-in member; the check is repeated this often. */
const MAX_RETRIES = 6

/** A popup with members who pay for exposure. It is requested once per page and never covers another overlay. */
export function useAdPopup(isPending: () => boolean, followed: (uid: number, status: unknown) => void) {
  const visible = ref(false)
  const title = ref('精选人脉推荐')
  const cards = ref<AdvertiserCard[]>([])
  const { busy: following, runExclusive } = useBusy()
  let isRequested = false
  let isDone = false
  let retries = 0
  let isFirst = true
  // The first attempt waits 800 ms and later ones 500 ms, since `isFirst` is cleared as soon as an
  // attempt starts.
  const attempt = useDelay(tryCrowdAdPopup, () => isFirst ? FIRST_DELAY : RETRY_DELAY)

  function scheduleCrowdAdPopup() {
    if (!isRequested)
      attempt.ensure()
  }

  async function tryCrowdAdPopup() {
    isFirst = false
    // The watcher below tries again once `isPending` is false.
    if (isRequested || isPending())
      return
    if (!core.userinfo.uid) {
      // `retries` isn't reset: after the first check and six repeats, about 3.8 s in all, a
      // further check needs a new page show or the end of `isPending`.
      if (retries++ < MAX_RETRIES)
        scheduleCrowdAdPopup()
      return
    }
    // Set before the await, so that another attempt during the request stops early. A failed
    // request isn't repeated either.
    isRequested = true
    const reply = await core.get<ServerReply | null>('advertiser.crowdAdPopup', {}, { quiet: true }).catch(() => undefined)
    if (!reply || reply.type === 'error')
      return
    const popup = nestedPayloadOf<AdPopup>(reply)
    if (!popup.visible)
      return
    cards.value = (popup.cards ?? []).map(card => ({ ...card, uid: toInteger(card.uid) })).filter(({ uid }) => uid > 0)
    title.value = popup.title || title.value
    await show()
  }

  async function show() {
    await whenUncovered()
    // Checked after the wait, as the settings may have opened meanwhile; the watcher calls `show`
    // again once they are closed.
    visible.value = cards.value.length > 0 && !isDone && !isPending()
  }

  onShow(scheduleCrowdAdPopup)
  watch(isPending, (pending) => {
    if (!pending)
      void (cards.value.length ? show() : scheduleCrowdAdPopup())
  })

  const doCrowdAdFollowAll = () => runExclusive(async () => {
    // The member's own card may be among them and can't be followed.
    const uids = cards.value.map(({ uid }) => uid).filter(uid => uid !== core.userinfo.uid)
    if (!uids.length) {
      visible.value = false
      return
    }
    try {
      const reply = await core.post<ServerReply>('advertiser.crowdAdPopupFollow', { uids: uids.join() }, { quiet: true })
      if (reply?.type !== 'success') {
        core.toast(String(reply?.message || '关注失败'))
        return
      }
      // Without `followed` in the reply, the toast counts the uids that were sent.
      const { followed: count, results = [] } = nestedPayloadOf<Followed>(reply)
      results.filter(({ ok }) => ok).forEach(({ uid, follow_status }) => followed(toInteger(uid), follow_status))
      emit('social-relation-change')
      isDone = true
      visible.value = false
      core.toast(`已关注 ${count === undefined ? uids.length : toInteger(count)} 位`, undefined, 'success')
    }
    catch (error) {
      // A session failure gets no toast here, but is rethrown like the others.
      if (error instanceof CallFailed && error.reason !== 'session')
        core.toast('网络异常，请重试')
      throw error
    }
  })

  return { visible, title, cards, following, doCrowdAdFollowAll }
}
