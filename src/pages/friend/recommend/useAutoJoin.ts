/*
 * Takes a selection through preview, confirmation, job and result. A tap asks the server for the
 * price and turns a usable reply into `offer`; confirming it starts the job, which either finishes
 * in the first reply or is polled by its key. `inviting` blocks the page from the confirmation
 * until `release`, which runs when the job ends or after five seconds, whichever comes first. The
 * tally in `autoAgg` feeds `lines`, so a result opened early is completed when the job ends.
 * `runs` and `previews` tell late replies from current ones.
 */
import { computed, type Ref, ref, shallowRef } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { core } from '@/core'
import { isRecord } from '@/shared/values'
import { pause } from '@/utils/pause'
import { maxAutoJoinSelection, newTally, readResult, readSummary, tallyLines, translateBlocker } from './autoJoinTally'
import type { JoiningPreview, JoiningReply, JoiningSummary } from './friendRecommend.dto'

interface JoinOffer {
  uids: number[]
  /** selected friends who have to wait for the next job */
  left: number
  cost: number
  free: number
}

interface Options {
  gid: () => number
  selectedUids: Readonly<Ref<number[]>>
  /** the kind of invitation that is being sent */
  inviting: Ref<'' | 'invite' | 'auto'>
  /** called with friends who are in the group now */
  onJoined: (uids: number[]) => void
}

/** ms after which the page is unblocked while the server continues */
const MAX_BLOCKING = 5000
/** ms between closing one dialog and opening the next */
const DIALOG_DELAY = 220
/**
 * The loop counts from 0 up to and including this number, which makes 91 requests.
 */
const MAX_POLLS = 90

/**
 * Adds friends to the group without their confirmation. Replies of an earlier job are ignored.
 */
export function useAutoJoin({ gid, selectedUids, inviting, onJoined }: Options) {
  const balance = ref(0)
  const offer = shallowRef<JoinOffer>()
  const autoAgg = shallowRef(newTally())
  const autoTotal = ref(0)
  const autoFinalized = ref(false)
  const isResultOpen = ref(false)
  const runs = useLatestRequest()
  // Separate from `runs`, because a new preview may start while a released job is still being
  // polled, and that job must remain current.
  const previews = useLatestRequest()
  // True while no job blocks the page, so that `release` acts once per job, either for the timer
  // or for the end of the job.
  let isReleased = true
  // Remembers that the member closed the result, so a delayed opening that is still pending has no
  // effect.
  let dismissed = false
  const feedback = useDelay(release, MAX_BLOCKING)
  const result = useDelay(() => isResultOpen.value = !dismissed, DIALOG_DELAY)

  const preview = (uids: number[]) => core.get<Partial<JoiningPreview>>('friend/recommend_preview', { gid: gid(), uids: uids.join() })
  const blockerText = (code: string, context: Partial<JoiningPreview>, cost: number) => translateBlocker(code, context, { cost, balance: balance.value })

  async function loadBalance() {
    // A preview without friends is requested just for the balance.
    const reply = await preview([])
    balance.value = reply?.balance ?? 0
  }

  function closeResult() {
    dismissed = true
    isResultOpen.value = false
  }

  async function handleAutoBtnTap() {
    if (inviting.value)
      return
    if (!selectedUids.value.length) {
      core.toast('请先选择要邀请的好友')
      return
    }
    closeResult()
    // Kept for the comparison after the request. The whole selection counts, not just the first
    // 50, since `left` depends on it too: 73 chosen friends give 50 uids and 23 left.
    const chosen = selectedUids.value
    const uids = chosen.slice(0, maxAutoJoinSelection)
    const isLatest = previews.begin()
    const reply = await preview(uids)
    if (!isLatest() || inviting.value)
      return
    // Another selection has another price.
    if (selectedUids.value.join() === chosen.join())
      takePreview(reply, uids, chosen.length - uids.length)
    else if (selectedUids.value.length)
      core.toast('所选好友已变化，请再点一次「自动进群」')
  }

  function takePreview(reply: Partial<JoiningPreview>, uids: number[], left: number) {
    if (!isRecord(reply)) {
      core.toast('预估失败，请稍后重试')
      return
    }
    // Only the first blocker is reported. The defaults let a reply without some of these fields
    // end in a message instead of an error.
    const { blockers: [blocker] = [], total_cost: cost = 0, preview: friends } = reply
    // The server omits an unchanged balance. This comes before the message for a blocker, which
    // may show the balance.
    balance.value = reply.balance ?? balance.value
    const free = friends?.free_auto_join.length ?? 0
    if (blocker)
      core.toast(blockerText(blocker, reply, cost))
    else if (!free && !friends?.paid_force_join.length)
      core.toast('当前所选好友无人可自动入群，请改用「邀请进群」')
    else if (!cost || !core.guardIosProductPayment())
      offer.value = { uids, left, cost, free }
  }

  function confirmPaidPull() {
    const accepted = offer.value
    // The payment guard is asked again at the confirmation, and in both places a free offer passes
    // without it.
    if (inviting.value || !accepted || (accepted.cost > 0 && core.guardIosProductPayment()))
      return
    const isLatest = runs.begin()
    autoTotal.value = accepted.uids.length
    autoAgg.value = newTally()
    autoFinalized.value = false
    dismissed = false
    isReleased = false
    inviting.value = 'auto'
    // A result of the previous job that is still waiting to open would otherwise appear over the
    // new one.
    result.cancel()
    feedback.restart()
    void runAsyncAutoJoin(isLatest, accepted)
  }

  /** Unblocks the page and shows the state of the job. */
  function release() {
    if (isReleased)
      return
    isReleased = true
    inviting.value = ''
    offer.value = undefined
    // Removing the offer closes the confirmation, and the result follows after the dialog delay.
    result.restart()
  }

  function finalizeAutoJoin(isLatest: () => boolean, { left }: JoinOffer, stoppedReason = '') {
    if (!isLatest() || autoFinalized.value)
      return
    // The friends beyond the limit are added at the end because reading a reply doesn't set them.
    autoAgg.value = { ...autoAgg.value, remaining: left, stoppedReason }
    autoFinalized.value = true
    feedback.cancel()
    // A final balance of 0 stands for unknown, so the last known one is kept.
    balance.value = autoAgg.value.balanceAfter || balance.value
    // Does nothing if the five seconds were over before. The result may then be open already, and
    // it changes through `lines`.
    release()
  }

  async function runAsyncAutoJoin(isLatest: () => boolean, accepted: JoinOffer) {
    const finish = (reason?: string) => finalizeAutoJoin(isLatest, accepted, reason)
    const fields = { gid: gid(), dorecommend: 'true', uids: accepted.uids.join(), force_auto_join: 1, async: 1 }
    // A failed call becomes undefined, which gets another message than a reply that isn't a
    // record. In both cases the job may have run, so the member is asked to check the group.
    const reply = await core.post<JoiningReply>('friend/recommend', fields, { quiet: true }).catch(() => undefined)
    if (!isLatest())
      return
    if (!isRecord(reply)) {
      finish(reply === undefined ? '网络请求失败，请稍后到群成员列表确认结果' : '网络异常，请稍后到群成员列表确认结果')
      return
    }
    const { meta } = reply
    if (reply.type !== 'success') {
      const [code] = meta?.blockers ?? []
      finish(code ? blockerText(code, { required: meta?.required, balance: meta?.balance }, accepted.cost) : String(reply.message || '处理中断'))
    }
    else if (reply.async && reply.batch_key) {
      await pollAsyncProgress(isLatest, accepted, reply.batch_key)
    }
    else {
      if (meta) {
        autoAgg.value = readResult(autoAgg.value, meta)
        // The finished job names the successful friends itself, so no further preview is needed.
        onJoined(meta.success_uids)
      }
      finish()
    }
  }

  async function pollAsyncProgress(isLatest: () => boolean, accepted: JoinOffer, batch_key: string) {
    const start = Date.now()
    for (let attempt = 0; attempt <= MAX_POLLS; attempt++) {
      // Polls quickly while the page is blocked and slowly afterwards. The request time counts
      // too, since `start` is a fixed point.
      const wait = Date.now() - start < MAX_BLOCKING ? 800 : 2000
      // A failed poll has no state, so it uses up one attempt and the loop goes on.
      const progress = await core.get<{ state?: string, summary?: JoiningSummary }>('friend/recommend_pull_progress', { batch_key }, { quiet: true }).catch(() => undefined)
      if (!isLatest())
        return
      const state = progress?.state
      if (state === 'done' || state === 'timeout') {
        if (state === 'done' && progress?.summary)
          autoAgg.value = readSummary(autoAgg.value, progress.summary)
        // Not awaited, so the result doesn't wait for it. It runs after a timeout as well, because
        // some friends may have been added by then.
        void refreshJoined(isLatest, accepted.uids)
        finalizeAutoJoin(isLatest, accepted, state === 'done' ? '' : '部分好友可能未处理完成，请到群成员列表确认后再试一次')
        return
      }
      await pause(wait)
      if (!isLatest())
        return
    }
    finalizeAutoJoin(isLatest, accepted, '后台仍在处理，请稍后到群成员列表查看结果')
  }

  async function refreshJoined(isLatest: () => boolean, uids: number[]) {
    // The summary contains numbers but no uids. Asking for a preview of the same friends shows who
    // is in the group now, as these are listed as skipped.
    const reply = await preview(uids)
    if (isLatest())
      onJoined(reply?.preview?.skipped.in_group ?? [])
  }

  const lines = computed(() => tallyLines(autoAgg.value))

  return { balance, offer, autoTotal, autoFinalized, isResultOpen, lines, loadBalance, handleAutoBtnTap, confirmPaidPull, closeResult }
}

export type AutoJoin = ReturnType<typeof useAutoJoin>
