import { ref, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { isRecord } from '@/shared/values'
import { postIntoChat } from '@/utils/chat/postIntoChat'
import type { IdempotentPost } from '@/utils/requests/idempotentPost'

/**
 * The payload of an operator route: `message.data`, or `data` when there is no `message`.
 * @shaped
 */
export function operatorPayloadOf<Payload extends object>(reply: unknown): Partial<Payload> | undefined {
  const source = isRecord(reply) && reply.message ? reply.message : reply
  return isRecord(source) && isRecord(source.data) ? source.data as Partial<Payload> : undefined
}

interface LoadOptions {
  mask?: boolean
  /** toast when the request fails */
  failureText?: string
}

/**
 * A record that each reply is merged into; `read` returns the payload of a reply. An error reply is reported. `missing` is
 * true until a load has succeeded.
 */
export function useOperatorRecord<Data extends object>(route: string, read: (reply: unknown) => Partial<Data> | undefined, initial: Data, { mask = true, failureText = '网络异常，请下拉刷新重试' }: LoadOptions = {}) {
  const data = shallowRef(initial)
  const loaded = ref(false)
  const missing = ref(true)

  /** Returns the payload; undefined when the load failed. */
  async function load(query: Record<string, unknown> = {}): Promise<Partial<Data> | undefined> {
    try {
      const reply = await core.get<ServerReply | null>(route, query, { mask, failureText })
      if (reply?.type === 'error') {
        core.report(reply, true)
        return
      }
      const payload = read(reply)
      data.value = { ...data.value, ...payload }
      missing.value = false
      return payload ?? {}
    }
    catch {
      // The core has shown the message.
    }
    finally {
      loaded.value = true
    }
  }

  return { data, loaded, missing, load }
}

interface WriteOptions {
  refused?: (reply: ServerReply | null) => void
  icon?: 'success'
  /** see `idempotentPost` */
  identity?: Record<string, unknown>
  /** the request sends a member a message of this kind */
  card?: { uid: number, kind: number }
}

/**
 * Sends one request at a time. True when the server has accepted it. The member is told the result in any case. Pass
 * `post` for requests that cost or create something.
 */
export function useOperatorWrite(post?: IdempotentPost) {
  const { busy, runExclusive } = useBusy()

  const send = (route: string, data: Record<string, unknown>, done: string, { refused, icon, identity, card }: WriteOptions = {}) => runExclusive(async () => {
    const sending = card
      ? postIntoChat({ type: 'normal', cid: card.uid }, route, data, { kind: card.kind, mask: true, failureText: '网络异常，请稍后重试' })
      : post ? post<ServerReply>(route, data, { mask: true }, identity) : core.post<ServerReply | null>(route, data, { mask: true, quiet: true })
    const reply = await sending.catch(() => undefined)
    if (reply === undefined) {
      if (!post && !card)
        core.toast('网络异常，请稍后重试', undefined, 'error')
      return false
    }
    if (!reply || reply.type === 'error') {
      core.report(reply, true)
      refused?.(reply)
      return false
    }
    core.toast((typeof reply.message === 'string' && reply.message) || done, undefined, icon)
    return true
  })

  return { busy, send }
}
