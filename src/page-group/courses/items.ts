import { shapeOf } from '@/core/shapes'
import { type ChatMessage, kinds } from '@/shared/chat'
import { blankMessage } from '@/shared/chat/blankMessage'
import { isRecord, textOf } from '@/shared/values'
import type { CourseBody, CourseItem, CourseKind } from './courses.dto'

/** A shared link that is stored as a serialized text entry. */
export interface SerializedShareText {
  page: string
  title: string
  desc: string
  cover: string
  type: string
  style: string
  extra: string
  fromUser: string
}

/** An entry with its body parsed. */
export interface ReadItem extends CourseItem {
  id: number | `tmp_${number}`
  type: CourseKind
  /** the server's own name for the type */
  given: string
  body: CourseBody
}

const mediaKinds = ['image', 'video', 'voice'] as const

export const kindOf = (type: unknown): CourseKind => mediaKinds.find(kind => kind === textOf(type).toLowerCase()) ?? 'text'

const bodies = shapeOf<CourseBody>()

/** Servers send a body as an object, as its JSON text, or as just the text or URL. */
export function readBody(type: CourseKind, body: unknown): CourseBody {
  if (typeof body !== 'string')
    return bodies.read(body)
  const text = body.trim()
  if (!/^[{[]/.test(text))
    return type === 'text' ? { text } : { url: text }
  try {
    const parsed: unknown = JSON.parse(text)
    // An empty list stands for an empty object, any other one is what the author wrote.
    return isRecord(parsed) ? bodies.read(parsed) : text === '[]' ? {} : { text }
  }
  catch {
    return { text }
  }
}

/** The entries of a reply, which may be an array or an object of entries. */
export function normalizeItems(items: unknown): ReadItem[] {
  const list: unknown[] = Array.isArray(items) ? items : isRecord(items) ? Object.values(items) : []
  return list.filter(isRecord).map((item, index) => {
    const type = kindOf(item.type)
    return { ...item as unknown as CourseItem, id: item.id as number || `tmp_${index}`, type, given: textOf(item.type) || type, body: readBody(type, item.body) }
  })
}

const shareFields = ['page', 'title', 'desc', 'cover', 'type', 'style', 'extra', 'fromUser'] as const

const shareValue = (text: string, name: string) => new RegExp(`s:\\d+:"${name}";s:\\d+:"(.*?)";`).exec(text)?.[1] ?? ''

export function parseSerializedShare(text: string): SerializedShareText | undefined {
  if (!text.startsWith('a:') || !text.includes('"page"'))
    return undefined
  const share = Object.fromEntries(shareFields.map(name => [name, shareValue(text, name)])) as unknown as SerializedShareText
  return share.page || share.title || share.desc ? share : undefined
}

interface MessageContext {
  gid: number
  index: number
  /** replaces a missing avatar or card picture */
  cover: string
  /** play state of a voice message, one of `voiceStates` */
  heard?: number
}

function shareCard({ page, title, desc, cover, type, style, extra, fromUser }: SerializedShareText, nickname: string, fallback: string) {
  return {
    style: style || 'large',
    type,
    title: title || '分享内容',
    desc: desc || '点击查看',
    cover: cover || fallback,
    page,
    url: page,
    extra: extra || (type === 'group' ? '' : 'share-study-article-card'),
    fromUser: fromUser || nickname,
  }
}

/** Converts an entry to a chat message, for its bubble. */
export function toDialogMessage(item: Omit<CourseItem, 'body'> & { body: CourseBody }, { gid, index, cover, heard = 0 }: MessageContext): ChatMessage {
  const { id, type, body, snapshot_uid, snapshot_nickname, snapshot_avatar, msg_dateline } = item
  const nickname = snapshot_nickname || '成员'
  const base = blankMessage({
    id: id || `tmp_${index}` as const,
    // 0 when there is no author: then a tap on the avatar opens no profile.
    uid: snapshot_uid,
    gid,
    nickname,
    avatar: snapshot_avatar || cover,
    addtime: msg_dateline,
    highmode: kinds.text,
    poster: body.poster ?? '',
    vid: Number(body.vid) || 0,
    yuyintime: Number(body.duration) || 0,
    special: { type: 'normal', value: 0 },
  })
  const url = body.url ?? ''
  if (type === 'image')
    return { ...base, highmode: kinds.image, message: url }
  if (type === 'video')
    return { ...base, highmode: kinds.video, message: url, vid: base.vid || Number(body.video_id) || Number(body.id) || 0 }
  if (type === 'voice')
    return { ...base, highmode: kinds.voice, message: url, special: { type: 'normal', value: heard } }
  const text = textOf(body.text)
  const share = parseSerializedShare(text)
  return share
    ? { ...base, message: share.title, special: { type: 'shareinfo', value: shareCard(share, nickname, cover) } }
    : { ...base, message: text }
}
