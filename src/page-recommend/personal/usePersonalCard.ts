/*
 * Loads the card of the member whose uid the page was opened with, and lets the viewer apply for
 * friendship or open a chat. The uid is stored before `load` runs, so the page can call `load`
 * again for the same member. The reply is laid over the placeholder card, whose values remain for
 * fields that the server omits.
 */
import { computed, ref, shallowRef } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import { isRecord, toInteger } from '@/shared/values'
import { noCard, openChat } from '../card/fields'
import { isRefusal, planPayloadOf } from '../planReply'
import type { CardView } from '../recommend.dto'

export function usePersonalCard() {
  const card = shallowRef<CardView>({ ...noCard, nickname: '加载中...' })
  const failed = ref(false)
  /** The page was opened from a task that waits for submission. */
  const isPending = ref(false)
  let requestedUid = 0

  const rename = (nickname: string) => card.value = { ...card.value, nickname }

  async function load() {
    failed.value = false
    try {
      const reply = await core.get<ServerReply | null>('member/profile', { uid: requestedUid })
      if (!reply || isRefusal(reply)) {
        core.report(reply)
        failed.value = true
        return
      }
      const payload: unknown = planPayloadOf<Partial<CardView>>(reply)
      if (isRecord(payload))
        card.value = { ...card.value, ...payload }
      else
        rename('新用户')
    }
    catch (error) {
      // Other errors are passed on and leave `failed` false.
      if (!(error instanceof CallFailed))
        throw error
      failed.value = true
    }
  }

  onLoad(({ uid, task_status }) => {
    // An empty text would also become the number 0, so its presence is tested first: "0" is
    // pending, an absent status isn't.
    isPending.value = Boolean(task_status) && Number(task_status) === 0
    requestedUid = toInteger(uid)
    if (requestedUid)
      void load()
  })

  const canGreet = computed(() => card.value.is_friend || card.value.accept_private)
  // Falls back on the requested uid while the card has none.
  const target = () => card.value.uid || requestedUid

  function signedIn(): boolean {
    if (!core.userinfo.uid)
      core.toast('请先登录', 'login')
    return Boolean(core.userinfo.uid)
  }

  function addFriend() {
    // The uid is tested before `signedIn`, which shows a toast when it fails. The member's own
    // card leads nowhere.
    const uid = target()
    if (uid && signedIn() && uid !== core.userinfo.uid)
      core.navito('friend/apply', { uid })
  }

  function greet() {
    if (canGreet.value && signedIn() && target())
      openChat(target())
  }

  return { card, failed, load, isPending, canGreet, addFriend, greet }
}
