import type { CourseBody, CourseKind } from '../../src/components/forms/MediaRows/mediaRows.dto'
import type { Data } from '../base/database'
import type { Message } from '../data/conversations'
import type { Call } from '../routing'
import { kinds } from '../../src/shared/chat'
import { attachmentPath, attachmentUrl } from '../base/addresses'
import { messages } from '../data/conversations'
import { groupKey } from '../data/keys'
import { uploads } from '../data/uploads'
import { isFields, Refusal, text, whole } from '../routing'
import { mediaType } from '../site/uploads'
import { sitePicture, withSitePictures } from './chatHtml'

/** What courses are made of, written for them or once said in a chat. */
export interface ItemContent {
  type: CourseKind
  /** with addresses */
  body: CourseBody
}

const LONGEST_TEXT = 10_000
const LONGEST_VOICE = 180
const MOST_ITEMS = 3000

const mediaTypes = { image: 'image/', video: 'video/', voice: 'audio/' }

/** The picture of a card that travels as a text of its own. */
const cardCover = /(s:\d+:"cover";s:)\d+:"(.*?)";/g

/** The messages that can become a piece. */
export const importableKinds = [kinds.plain, kinds.text, kinds.image, kinds.video, kinds.voice]

/** A text stays in the HTML of the chat. */
export function itemContentOf({ highmode, message, poster, vid, yuyintime }: Message): ItemContent {
  const url = attachmentUrl(message)
  switch (highmode) {
    case kinds.image: return { type: 'image', body: { url } }
    case kinds.video: return { type: 'video', body: { url, poster: poster && attachmentUrl(poster), vid } }
    case kinds.voice: return { type: 'voice', body: { url, duration: yuyintime } }
    default: return { type: 'text', body: { text: message } }
  }
}

/** Messages of a group that somebody has chosen, in the order of the chat. */
export function selectedMessages(data: Data, gid: number, ids: number[], ofKinds: number[]): Message[] {
  return [...new Set(ids)].sort((one, other) => one - other)
    .flatMap(id => data.find(messages, { id, key: groupKey(gid) }) ?? [])
    .filter(({ highmode }) => ofKinds.includes(highmode))
}

export function checkItemCount(count: number) {
  if (count > MOST_ITEMS)
    throw new Refusal(`最多${MOST_ITEMS}条正文`)
}

/** Finds uploads by their addresses: only what this member has sent may be named, and what was there before. */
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

/** The pieces that a phone sends, each with what else came with it. */
export function readItems(call: Call, uid: number, given: unknown, known: ItemContent[]): (ItemContent & { item: Record<string, unknown> })[] {
  const items = Array.isArray(given) ? given.filter(isFields) : []
  checkItemCount(items.length)
  const bodies = known.map(({ body }) => body)
  const fileOf = uploadFinder(call, uid, bodies)

  function readBody(type: CourseKind, body: Record<string, unknown>): CourseBody {
    if (type === 'text') {
      const written = typeof body.text === 'string' ? body.text : ''
      if (written.length > LONGEST_TEXT)
        throw new Refusal('文字内容过长')
      return { text: withSitePictures(written).replace(cardCover, (field, name, cover) => sitePicture(cover) ? field : `${name}0:"";`) }
    }
    const url = text(body.url) && attachmentUrl(text(body.url))
    const upload = fileOf(url, type)
    if (type === 'image')
      return { url }
    if (type === 'voice')
      return { url, duration: Math.min(LONGEST_VOICE, Math.max(0, whole(body.duration))) }
    const poster = text(body.poster) && attachmentUrl(text(body.poster))
    if (poster !== (upload?.poster && attachmentUrl(upload.poster)))
      fileOf(poster, 'image')
    return { url, poster, vid: upload?.id ?? bodies.find(before => before.url === url)?.vid ?? 0 }
  }

  return items.map((item) => {
    const type = (['image', 'video', 'voice'] as const).find(kind => kind === item.type) ?? 'text'
    return { type, body: readBody(type, isFields(item.body) ? item.body : {}), item }
  })
}
