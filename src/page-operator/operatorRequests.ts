import { ref, shallowRef } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { isRecord } from '@/shared/values'
import { useBusy } from '@/composables/useBusy'

/**
 * What an operator's route has to give: within `message`, or beside it when there is none.
 * @shaped
 */
export function operatorPayload<Payload extends object>(reply: unknown): Partial<Payload> | undefined {
  const source = isRecord(reply) && reply.message ? reply.message : reply
  return isRecord(source) && isRecord(source.data) ? source.data as Partial<Payload> : undefined
}

interface LoadOptions {
  mask?: boolean
  /** told when nothing answers */
  trouble?: string
}

/** A record that each answer adds to; `read` gives its payload. A refused load is told and closes the page; `missing` is for one that hasn't brought anything yet. */
export function useOperatorRecord<Data extends object>(route: string, read: (reply: unknown) => Partial<Data> | undefined, initial: Data, { mask = true, trouble = '网络异常，请下拉刷新重试' }: LoadOptions = {}) {
  const data = shallowRef(initial)
  const loaded = ref(false)
  const missing = ref(true)

  /** Gives the payload. */
  async function load(query: Record<string, unknown> = {}): Promise<Partial<Data> | undefined> {
    try {
      const reply = await core.get<ServerReply | null>(route, query, { mask, quiet: true })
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
      core.toast(trouble)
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
}

/** Sends something, one at a time. True once the server has taken it, which the member has been told. */
export function useOperatorWrite() {
  const { busy, alone } = useBusy()

  const send = (route: string, data: Record<string, unknown>, done: string, { refused, icon }: WriteOptions = {}) => alone(async () => {
    const reply = await core.post<ServerReply | null>(route, data, { mask: true, quiet: true }).catch(() => undefined)
    if (reply === undefined) {
      core.toast('网络异常，请稍后重试')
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
