import { useIntervalFn } from '@vueuse/core'
import { ref, shallowRef, watch } from 'vue'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { core } from '@/core'
import { whenUncovered } from '@/platform/overlays'
import { usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { today } from '../today'
import type { PendingRedpacketItem, PendingReply, ReminderMeta } from './redpackets.dto'

/** ms between two requests */
const INTERVAL = 5000
/** the same after a new packet has arrived */
const URGENT_INTERVAL = 1000
/** ms without reminders after the member has dismissed one */
const SNOOZE = 30 * 60_000
const MINUTE = 60_000

/** Reminds the member of unclaimed red packets, or offers unlimited reminders once a day. */
export function usePendingRedpackets() {
  const { isOnTop } = usePage()
  const { uid } = core.userinfo
  const dismissedKey = `rpkPopup:dismissedTs:${uid}`
  const upgradeKey = `rpkPopup:upgradeShownDate:${uid}`

  const visible = ref(false)
  const mode = ref<'normal' | 'upgrade'>('normal')
  const items = shallowRef<PendingRedpacketItem[]>([])
  const meta = shallowRef<ReminderMeta>()
  const nowTs = ref(Date.now())
  let lastFetchTs = 0
  const requests = useLatestRequest()

  const clock = useIntervalFn(() => nowTs.value = Date.now(), MINUTE, { immediate: false })
  watch(() => visible.value && mode.value === 'normal', runs => runs ? clock.resume() : clock.pause())

  /** `bypassDismissed`: a new packet has arrived, so remind even if the member has dismissed the last reminder. */
  async function fetchPending({ bypassDismissed = false } = {}) {
    const now = Date.now()
    if (!uid || now - lastFetchTs < (bypassDismissed ? URGENT_INTERVAL : INTERVAL))
      return
    if (!bypassDismissed && now - (storage.get<number>(dismissedKey) ?? 0) < SNOOZE)
      return
    lastFetchTs = now
    const isLatest = requests.begin()
    const reply = await core.get<PendingReply>('redpacket/pending', {}, { quiet: true })
    // Wait until no other overlay is open.
    if (!visible.value)
      await whenUncovered()
    if (!isLatest() || !core.isSuccess(reply))
      return
    if (isOnTop())
      show(reply as PendingReply)
    else
      lastFetchTs = 0
  }

  function show(reply: PendingReply) {
    items.value = reply.items
    meta.value = reply.meta
    const isLimited = reply.meta?.can_popup === false && reply.meta.has_subscription === false
    mode.value = isLimited ? 'upgrade' : 'normal'
    nowTs.value = Date.now()
    visible.value = isLimited ? storage.get(upgradeKey) !== today() : items.value.length > 0
    if (isLimited && visible.value)
      storage.set(upgradeKey, today())
  }

  function dismiss() {
    if (mode.value === 'normal')
      storage.set(dismissedKey, Date.now())
    visible.value = false
  }

  function open({ cid, scene, ctype, rid, mid }: PendingRedpacketItem) {
    if (!cid)
      return
    visible.value = false
    const type = ctype || (scene === 'group' ? 'group' : 'normal')
    core.navito('dialog/index', { cid, type, ...rid > 0 && { rid }, ...mid > 0 && { mid } })
  }

  function subscribe() {
    visible.value = false
    core.navito('member/bot')
  }

  /** Reminds of a new packet, or on the next visit if another page is open. */
  function packetArrived() {
    if (isOnTop())
      void fetchPending({ bypassDismissed: true })
    else
      storage.remove(dismissedKey)
  }

  return { visible, mode, items, meta, nowTs, fetchPending, packetArrived, dismiss, open, subscribe }
}
