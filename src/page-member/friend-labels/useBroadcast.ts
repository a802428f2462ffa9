import { computed, ref, shallowRef } from 'vue'
import { usePictures } from '@/components/PictureGrid/usePictures'
import { core } from '@/core'
import { positiveInteger } from '@/core/positiveInteger'
import { onShow } from '@/platform/pages'
import { useProgressMask } from '@/utils/useProgressMask'
import type { FriendLabel } from './record'
import { type Broadcast, sendToAll } from './sendToAll'

export const longestText = 1000

/** The reply of "friendlabel/detail". */
interface LabelMembers {
  fuids: unknown[]
}

/** One message to every friend in a label. A run that has begun goes on, also when the page is left. */
export function useBroadcast() {
  const massRemain = ref(0)
  const label = shallowRef<FriendLabel>()
  const text = ref('')
  const pictures = usePictures({ most: 1 })
  const broadcasting = ref(false)
  const masked = useProgressMask()

  const message = computed((): Broadcast => ({ text: text.value.trim(), picture: pictures.stored.value?.[0]?.path }))
  const canSend = computed(() => !broadcasting.value && pictures.stored.value !== undefined && Boolean(message.value.text || message.value.picture))

  async function checkMassLimit() {
    massRemain.value = positiveInteger(await core.get('dialog/checkDailyMassSendingLimit'))
  }
  onShow(checkMassLimit)

  function isUsedUp() {
    if (massRemain.value <= 0)
      core.toast('今日群发次数已用完')
    return massRemain.value <= 0
  }

  function open(chosen: FriendLabel) {
    if (isUsedUp())
      return
    text.value = ''
    pictures.pictures.value.forEach(({ id }) => pictures.remove(id))
    label.value = chosen
  }

  /** During a run the mask lies over everything, so only the phone's back key gets here. */
  function close() {
    if (broadcasting.value)
      core.back()
    else
      label.value = undefined
  }

  async function send() {
    if (!label.value || !canSend.value || isUsedUp())
      return
    broadcasting.value = true
    const { id } = label.value
    try {
      await masked('准备发送...', tell => run(id, message.value, tell))
    }
    finally {
      broadcasting.value = false
    }
  }

  async function run(label_id: number, broadcast: Broadcast, tell: (text: string) => void) {
    const reply = await core.ask<LabelMembers>('friendlabel/detail', { label_id })
    if (!reply)
      return
    const fuids = reply.fuids.map(positiveInteger).filter(Boolean)
    if (!fuids.length) {
      core.toast('该分组暂无可群发好友')
      return
    }
    const { reached, missed } = await sendToAll(fuids, broadcast, nth => tell(`发送中 ${nth}/${fuids.length}`))
    await core.get('dialog/useDailyMassSendingLimit', { type: 'normal' }).then(checkMassLimit).catch(() => {})
    label.value = undefined
    core.toast(`群发完成：成功${reached}，失败${missed}`, undefined, missed ? 'warning' : 'success')
  }

  return { massRemain, label, text, pictures, broadcasting, canSend, open, close, send }
}

export type BroadcastDialog = ReturnType<typeof useBroadcast>
