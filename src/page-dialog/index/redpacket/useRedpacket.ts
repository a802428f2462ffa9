/*
 * Reacts to the id in `chat.redpacket`: a red packet whose row is already marked as grabbed leads
 * to its details at once, and for others the server's reply decides between the details, a toast
 * and the cover. The cover is shown while `packet` is set, and a tap on its coin moves `state`
 * from closed to turning and, if the grab succeeds, to open before the details appear. Setting
 * `chat.redpacket` back to 0 ends each round, because the watcher only runs when the value
 * changes.
 */
import { ref, shallowRef, watch } from 'vue'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { preparePage, usePage } from '@/platform/pages'
import { isRecord } from '@/shared/values'
import { isAlreadyClaimedError } from '@/utils/money/redpacket'
import type { RedPacket } from '@/utils/money/redpacket.dto'
import { pause } from '@/utils/pause'
import { findRedpacket } from '../conversation/rows'
import type { Conversation } from '../conversation/useConversation'

export type OpenedPacket = RedPacket & { hasgrabed: boolean }

/** ms: the minimum time of the coin's animation, and the time of the opening animation */
const MIN_SPIN_TIME = 900
const OPENING_DURATION = 450

/** Opens the red packet that the member has tapped in the conversation. */
export function useRedpacket({ chat, DialogCache }: Conversation) {
  const { isOnTop } = usePage()
  const packet = shallowRef<OpenedPacket>()
  const state = ref<'closed' | 'turning' | 'open'>('closed')
  const requests = useLatestRequest()

  const valueOf = (id: number) => findRedpacket(chat.data.messages, id)?.special.value

  // Marks the stored row and saves the conversation, so that the next tap skips the request in
  // `show`. Does nothing if the row is no longer loaded.
  function markGrabed(id: number) {
    const value = valueOf(id)
    if (!isRecord(value))
      return
    value.grabed = true
    DialogCache()
  }

  // Both values have to be reset: with the old id left in `chat.redpacket`, another tap on the
  // same red packet wouldn't trigger the watcher.
  function close() {
    packet.value = undefined
    chat.redpacket = 0
  }

  function openDetail(id: number) {
    close()
    if (isOnTop())
      core.navito('redpacket/detail', { id })
  }

  function markRedpacketGrabedAndGotoDetail(id: number) {
    markGrabed(id)
    openDetail(id)
  }

  async function show(id: number, isLatest: () => boolean) {
    // Loads the details page early, so that it opens without a delay.
    void preparePage('pages/redpacket/detail')
    const value = valueOf(id)
    if (isRecord(value) && value.grabed)
      return openDetail(id)
    const reply = await core.get<{ redpacket: OpenedPacket } | ServerReply>('redpacket/show', { id, fp: 'popover' })
    if (!isLatest())
      return
    if (core.isServerReply(reply)) {
      if (isRecord(reply.message) && reply.message.received)
        return markRedpacketGrabedAndGotoDetail(id)
      core.toast(String(reply.message ?? ''), reply.redirect, reply.type)
      return
    }
    const shown = reply.redpacket as OpenedPacket
    if (shown.hasgrabed)
      return markRedpacketGrabedAndGotoDetail(id)
    // An inactive or empty red packet still shows its cover this time, but its row is marked, so
    // later taps go straight to the details.
    if (shown.status !== 1 || shown.remain === 0)
      markGrabed(id)
    // The sender of a private red packet can't open it and sees its details instead.
    if (shown.touid && shown.touid !== chat.owner)
      return openDetail(id)
    state.value = 'closed'
    packet.value = shown
  }

  watch(() => chat.redpacket, async (id) => {
    if (!id)
      return
    const isLatest = requests.begin()
    try {
      await show(id, isLatest)
    }
    finally {
      // Without a cover, for example after a toast or a failed request, nothing would call
      // `close`, so the id is reset here. An outdated request must leave the newer id alone.
      if (isLatest() && !packet.value)
        chat.redpacket = 0
    }
  })

  /** Called by a tap on the coin, which turns until the server has replied. */
  async function doGrabRedpacket() {
    const id = packet.value?.id ?? 0
    if (state.value !== 'closed')
      return
    if (id <= 0)
      return core.toast('无效的红包信息')
    state.value = 'turning'
    try {
      // Waits for the slower of the two: a reply after 200 ms still lets the coin turn for 900 ms,
      // one after 2000 ms isn't delayed further. A failed request ends the wait at once.
      const [reply] = await Promise.all([core.get<ServerReply>('redpacket/grab', { id }), pause(MIN_SPIN_TIME)])
      if (core.isSuccess(reply)) {
        state.value = 'open'
        await pause(OPENING_DURATION)
        markRedpacketGrabedAndGotoDetail(id)
      }
      else if (isAlreadyClaimedError(reply)) {
        markRedpacketGrabedAndGotoDetail(id)
      }
      else {
        core.report(reply)
      }
    }
    finally {
      state.value = 'closed'
    }
  }

  return { packet, state, close, doGrabRedpacket, openDetail, markRedpacketGrabedAndGotoDetail }
}
