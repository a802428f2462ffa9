import { computed, ref, shallowRef } from 'vue'
import { core } from '@/core'
import { type ChatMessage, kinds } from '@/shared/chat'
import { toInteger } from '@/shared/values'
import { onLoad } from '@/platform/pages'
import { normalizeForwardBundleResponse } from '../forwardBundle'
import type { ForwardBundle } from '@/utils/chat/chat.dto'

/** seconds between two messages from which on the time stands above the later one */
const timeGap = 300

export function hasTimeLine(rows: Pick<ChatMessage, 'addtime'>[], index: number): boolean {
  const [previous, row] = [rows[index - 1], rows[index]]
  return !previous || Math.abs((row?.addtime ?? 0) - previous.addtime) > timeGap
}

/** Messages that were passed on as one record. */
export function useForwardBundle() {
  const bundle = shallowRef<ForwardBundle>()
  const error = ref('')

  const pictures = computed(() => bundle.value?.snapshot.filter(({ highmode }) => highmode === kinds.image).map(({ message }) => message) ?? [])

  onLoad(async (query) => {
    const mid = toInteger(query.mid)
    if (mid <= 0) {
      core.toast('参数错误', 'back')
      return
    }
    const reply = await core.get('dialog/forwardbundle', { mid }, { quiet: true }).catch(() => undefined)
    const answer = normalizeForwardBundleResponse(reply)
    bundle.value = answer.bundle
    error.value = answer.error
  })

  return { bundle, error, pictures }
}
