/*
 * Turns a server's forwarded bundle into messages that can be displayed. The reply's type is
 * checked first, then its message is parsed, and each row is completed or dropped. A bundle
 * without any usable row counts as a failure with its own text.
 */
import { shapeOf } from '@/core/shapes'
import type { ChatMessage } from '@/shared/chat'
import { blankMessage } from '@/shared/chat/blankMessage'
import { positiveInteger } from '@/shared/positiveInteger'
import { isRecord, parseRecord, toInteger } from '@/shared/values'
import type { ForwardBundle } from '@/utils/chat/chat.dto'

/**
 * `ok` tells the two cases apart: a bundle comes with an empty error, a failure with a text and no
 * bundle.
 */
type BundleReply = { ok: true, bundle: ForwardBundle, error: '' } | { ok: false, bundle?: undefined, error: string }

const shape = shapeOf<Partial<Omit<ForwardBundle, 'snapshot'> & { snapshot: Partial<ChatMessage>[] }>>()

/** A message with all fields that its bubble needs; undefined when it has no id. */
export function normalizeForwardSnapshot(row: unknown, { src_type, src_chatid }: Pick<Partial<ForwardBundle>, 'src_type' | 'src_chatid'>): ChatMessage | undefined {
  // A missing or zero `id` falls back to `mid`; the result is written to both fields.
  const id = isRecord(row) ? positiveInteger(row.id) || positiveInteger(row.mid) : 0
  if (!isRecord(row) || !id)
    return undefined
  const special = isRecord(row.special) ? row.special : {}
  const type = typeof special.type === 'string' && special.type ? special.type : 'normal'
  // A group row without a valid gid takes the bundle's chat id, so '88' becomes 88.
  const gid = src_type === 'group' && !positiveInteger(row.gid) ? toInteger(src_chatid) : toInteger(row.gid)
  // Order matters: values before `...row` are defaults that the row may replace, those after it
  // replace the row's.
  const fields = { dateline: 0, subtitle: '', ...row, id, mid: id, gid, special: { value: '', ...special, type } }
  return blankMessage(fields)
}

/** Accepts an object or its JSON text. Undefined when it has no valid message. */
export function normalizeForwardBundle(value: unknown): ForwardBundle | undefined {
  const bundle = shape.take(parseRecord(value) ?? {})
  if (!Array.isArray(bundle.snapshot))
    return undefined
  // `flatMap` removes the empty arrays that stand for rows without an id.
  const snapshot = bundle.snapshot.flatMap(row => normalizeForwardSnapshot(row, bundle) ?? [])
  return snapshot.length ? { ...bundle, snapshot, count: snapshot.length } as ForwardBundle : undefined
}

/** Reads the reply of "dialog/forwardbundle". */
export function normalizeForwardBundleResponse(reply: unknown): BundleReply {
  if (!isRecord(reply) || reply.type !== 'success')
    return { ok: false, error: (isRecord(reply) && typeof reply.message === 'string' && reply.message) || '聊天记录加载失败' }
  const bundle = normalizeForwardBundle(reply.message)
  return bundle ? { ok: true, bundle, error: '' } : { ok: false, error: '聊天记录暂无可显示内容' }
}
