import type { ChatMessage } from '@/shared/chat'
import { positiveInteger } from '@/shared/positiveInteger'
import { isRecord, parseRecord, toInteger } from '@/shared/values'
import type { ForwardBundle } from '@/utils/chat/chat.dto'

type BundleReply = { ok: true, bundle: ForwardBundle, error: '' } | { ok: false, bundle?: undefined, error: string }

const emptyRow = {
  uid: 0,
  touid: 0,
  gid: 0,
  nickname: '',
  avatar: '',
  addtime: 0,
  dateline: 0,
  datetime: '',
  highmode: 0,
  message: '',
  vid: 0,
  poster: '',
  yuyintime: 0,
  at: 0,
  status: 1,
  isread: 0,
  subtitle: '',
  url: '',
}

/** A row that the bubble can draw; nothing for what has no id. */
export function normalizeForwardSnapshot(row: unknown, { src_type, src_chatid }: Pick<Partial<ForwardBundle>, 'src_type' | 'src_chatid'>): ChatMessage | undefined {
  const id = isRecord(row) ? positiveInteger(row.id) || positiveInteger(row.mid) : 0
  if (!isRecord(row) || !id)
    return undefined
  const special = isRecord(row.special) ? row.special : {}
  const type = typeof special.type === 'string' && special.type ? special.type : 'normal'
  const gid = src_type === 'group' && !positiveInteger(row.gid) ? toInteger(src_chatid) : Number(row.gid) || 0
  return { ...emptyRow, ...row, id, mid: id, gid, special: { value: '', ...special, type } } as ChatMessage
}

/** Takes a record or its JSON text; nothing when there is no message to show. */
export function normalizeForwardBundle(value: unknown): ForwardBundle | undefined {
  const bundle = parseRecord(value) as Partial<ForwardBundle> | undefined
  if (!bundle || !Array.isArray(bundle.snapshot))
    return undefined
  const snapshot = bundle.snapshot.flatMap(row => normalizeForwardSnapshot(row, bundle) ?? [])
  return snapshot.length ? { ...bundle, snapshot, count: snapshot.length } as ForwardBundle : undefined
}

/** The reply of "dialog/forwardbundle". */
export function normalizeForwardBundleResponse(reply: unknown): BundleReply {
  if (!isRecord(reply) || reply.type !== 'success')
    return { ok: false, error: (isRecord(reply) && typeof reply.message === 'string' && reply.message) || '聊天记录加载失败' }
  const bundle = normalizeForwardBundle(reply.message)
  return bundle ? { ok: true, bundle, error: '' } : { ok: false, error: '聊天记录暂无可显示内容' }
}
