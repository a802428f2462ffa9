import { shallowRef } from 'vue'
import { useBroadcastMessage } from '@/components/sheets/BroadcastSheet/useBroadcastMessage'
import { useBusy } from '@/composables/useBusy'
import { useProgressMask } from '@/composables/useProgressMask'
import { core } from '@/core'
import { onShow } from '@/platform/pages'
import { positiveInteger } from '@/shared/positiveInteger'
import { type Broadcast, sendToAll } from '@/utils/requests/sendToAll'
import { useMassSendingLimit } from '../useMassSendingLimit'
import type { FriendLabel } from './friendLabels.dto'

/** The reply of "friendlabel/detail". */
interface LabelMembers {
  fuids: number[]
}

/** Sends one message to every friend in a label. It continues when the page is closed. */
export function useBroadcast() {
  const { massRemain, checkMassLimit, useMassLimit } = useMassSendingLimit()
  const label = shallowRef<FriendLabel>()
  const message = useBroadcastMessage()
  const { busy: broadcasting, runExclusive } = useBusy()
  const masked = useProgressMask()
  onShow(checkMassLimit)

  function isLimitReached() {
    if (massRemain.value <= 0)
      core.toast('今日群发次数已用完')
    return massRemain.value <= 0
  }

  function open(chosen: FriendLabel) {
    if (isLimitReached())
      return
    message.empty()
    label.value = chosen
  }

  /** While messages are sent, a mask covers the page, so only the back button gets here. */
  function close() {
    if (broadcasting.value)
      core.back()
    else
      label.value = undefined
  }

  async function send() {
    const content = message.content.value
    if (!label.value || !content || broadcasting.value || isLimitReached())
      return
    const { id } = label.value
    await runExclusive(() => masked('准备发送...', tell => run(id, content, tell)))
  }

  async function run(label_id: number, broadcast: Broadcast, tell: (text: string) => void) {
    const reply = await core.ask<LabelMembers>('friendlabel/detail', { label_id })
    if (!reply)
      return
    const fuids = reply.fuids.map(positiveInteger).filter(uid => uid > 0)
    if (!fuids.length) {
      core.toast('该分组暂无可群发好友')
      return
    }
    const { reached, missed } = await sendToAll(fuids, broadcast, nth => tell(`发送中 ${nth}/${fuids.length}`))
    await useMassLimit()
    label.value = undefined
    core.toast(`群发完成：成功${reached}，失败${missed}`, undefined, missed ? 'warning' : 'success')
  }

  return { massRemain, label, message, broadcasting, open, close, send }
}
