/*
 * Loads a bundle of forwarded messages by its `mid` and offers its pictures as a list. The reply
 * goes through `normalizeForwardBundleResponse`, which yields either a bundle or an error text.
 * `load` can be called again after a failure, since `mid` is kept.
 */
import { computed, ref, shallowRef } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import { type ChatMessage, kinds } from '@/shared/chat'
import { toInteger } from '@/shared/values'
import type { ForwardBundle } from '@/utils/chat/chat.dto'
import { normalizeForwardBundleResponse } from '../forwardBundle'

/** After a gap of more seconds than this, the time is shown above a message. */
const TIME_LINE_GAP = 300

/**
 * The first row has no predecessor and gets a time. After a row at 1000, one at 1300 gets none and
 * one at 1301 does.
 */
export function hasTimeLine(rows: Pick<ChatMessage, 'addtime'>[], index: number): boolean {
  const [previous, row] = [rows[index - 1], rows[index]]
  return !previous || Math.abs((row?.addtime ?? 0) - previous.addtime) > TIME_LINE_GAP
}

/** Several messages that were forwarded as one. */
export function useForwardBundle() {
  const bundle = shallowRef<ForwardBundle>()
  const error = ref('')

  const pictures = computed(() => bundle.value?.snapshot.filter(({ highmode }) => highmode === kinds.image).map(({ message }) => message) ?? [])

  let mid = 0

  async function load() {
    error.value = ''
    // A failed request becomes undefined, which is then turned into an error text.
    const reply = await core.get<ServerReply>('dialog/forwardbundle', { mid }, { quiet: true }).catch(() => undefined)
    const answer = normalizeForwardBundleResponse(reply)
    bundle.value = answer.bundle
    error.value = answer.error
  }

  onLoad((query) => {
    mid = toInteger(query.mid)
    if (mid > 0)
      void load()
    else
      core.toast('参数错误', 'back')
  })

  return { bundle, error, load, pictures }
}
