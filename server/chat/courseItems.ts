import type { CourseBody, CourseKind } from '../../src/components/forms/MediaRows/mediaRows.dto'
import { kinds } from '../../src/shared/chat'
import { attachmentPath, attachmentUrl } from '../base/addresses'
import type { Data } from '../base/database'
import { groupChatKey } from '../data/conversationKeys'
import type { Message } from '../data/conversations'
import { messages } from '../data/conversations'
import { uploads } from '../data/uploads'
import type { Call } from '../routing'
import { isRecord, Refusal, text, whole } from '../routing'
import { mediaType } from '../site/uploads'
import { sitePicture, withSitePictures } from './chatHtml'

/** The content of one item of a course, written for the course or imported from a chat. */
interface ItemContent {
  type: CourseKind
  /** files as full URLs */
  body: CourseBody
}

const MAX_TEXT_LENGTH = 10_000
const MAX_VOICE_SECONDS = 180
const MAX_ITEMS = 3000

const mediaTypes = { image: 'image/', video: 'video/', voice: 'audio/' }

/** The cover within a card that a text item holds in serialized form, see `cardText` in groups/courses.ts. */
const cardCover = /(s:\d+:"cover";s:)\d+:"(.*?)";/g

/** Kinds of messages that can be imported into a course. */
export const importableKinds = [kinds.plain, kinds.text, kinds.image, kinds.video, kinds.voice]

/** Converts a message; its text stays HTML. */
export function itemContentOf({ highmode, message, poster, vid, yuyintime }: Message): ItemContent {
  const url = attachmentUrl(message)
  switch (highmode) {
    case kinds.image: return { type: 'image', body: { url } }
    case kinds.video: return { type: 'video', body: { url, poster: poster && attachmentUrl(poster), vid } }
    case kinds.voice: return { type: 'voice', body: { url, duration: yuyintime } }
    default: return { type: 'text', body: { text: message } }
  }
}

/** The messages with these ids in a group's chat, in the order of the chat. */
export function selectedMessages(data: Data, gid: number, ids: number[], ofKinds: number[]): Message[] {
  return [...new Set(ids)].sort((one, other) => one - other)
    .flatMap(id => data.find(messages, { id, key: groupChatKey(gid) }) ?? [])
    .filter(({ highmode }) => ofKinds.includes(highmode))
}

export function checkItemCount(count: number) {
  if (count > MAX_ITEMS)
    throw new Refusal(`最多${MAX_ITEMS}条正文`)
}

/**
 * Returns a function that finds the upload with a URL and throws unless this member has uploaded it. For files that
 * are among the `known` ones already it returns undefined.
 */
export function uploadFinder({ data }: Pick<Call, 'data'>, uid: number, known: CourseBody[] = []) {
  const before = new Set(known.flatMap(({ url, poster }) => [url, poster]))
  return (address: string, kind: keyof typeof mediaTypes) => {
    if (!address || before.has(address))
      return undefined
    const path = attachmentPath(address)
    const upload = data.find(uploads, { path, uid })
    if (!upload || !mediaType(path).startsWith(mediaTypes[kind]))
      throw new Refusal('文件无效，请重新上传')
    return upload
  }
}

/** Reads the items that a phone sends; `item` holds all their fields as they came. */
export function readItems(call: Call, uid: number, given: unknown, known: ItemContent[]): (ItemContent & { item: Record<string, unknown> })[] {
  const items = Array.isArray(given) ? given.filter(isRecord) : []
  checkItemCount(items.length)
  const bodies = known.map(({ body }) => body)
  const fileOf = uploadFinder(call, uid, bodies)

  function readBody(type: CourseKind, body: Record<string, unknown>): CourseBody {
    if (type === 'text') {
      const written = typeof body.text === 'string' ? body.text : ''
      if (written.length > MAX_TEXT_LENGTH)
        throw new Refusal('文字内容过长')
      return { text: withSitePictures(written).replace(cardCover, (field, name, cover) => sitePicture(cover) ? field : `${name}0:"";`) }
    }
    const url = text(body.url) && attachmentUrl(text(body.url))
    const upload = fileOf(url, type)
    if (type === 'image')
      return { url }
    if (type === 'voice')
      return { url, duration: Math.min(MAX_VOICE_SECONDS, Math.max(0, whole(body.duration))) }
    const poster = text(body.poster) && attachmentUrl(text(body.poster))
    if (poster !== (upload?.poster && attachmentUrl(upload.poster)))
      fileOf(poster, 'image')
    return { url, poster, vid: upload?.id ?? bodies.find(before => before.url === url)?.vid ?? 0 }
  }

  return items.map((item) => {
    const type = (['image', 'video', 'voice'] as const).find(kind => kind === item.type) ?? 'text'
    return { type, body: readBody(type, isRecord(item.body) ? item.body : {}), item }
  })
}
