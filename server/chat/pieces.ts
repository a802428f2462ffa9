import type { CourseBody, CourseKind } from '../../src/components/forms/MediaRows/mediaRows.dto'
import type { Data } from '../base/database'
import type { Message } from '../data/conversations'
import type { Call } from '../routing'
import { kinds } from '../../src/shared/chat'
import { attachmentPath, attachmentUrl } from '../base/addresses'
import { messages } from '../data/conversations'
import { groupChatKey } from '../data/conversationKeys'
import { uploads } from '../data/uploads'
import { isFields, Refusal, text, whole } from '../routing'
import { mediaType } from '../site/uploads'
import { sitePicture, withSitePictures } from './writing'

/** What courses are made of, written for them or once said in a chat. */
export interface Piece {
  type: CourseKind
  /** with addresses */
  body: CourseBody
}

const LONGEST_TEXT = 10_000
const LONGEST_VOICE = 180
const MOST_PIECES = 3000

const families = { image: 'image/', video: 'video/', voice: 'audio/' }

/** The picture of a card that travels as a text of its own. */
const cardCover = /(s:\d+:"cover";s:)\d+:"(.*?)";/g

/** The messages that can become a piece. */
export const pieceKinds = [kinds.plain, kinds.text, kinds.image, kinds.video, kinds.voice]

/** A text stays in the HTML of the chat. */
export function pieceOf({ highmode, message, poster, vid, yuyintime }: Message): Piece {
  const url = attachmentUrl(message)
  switch (highmode) {
    case kinds.image: return { type: 'image', body: { url } }
    case kinds.video: return { type: 'video', body: { url, poster: poster && attachmentUrl(poster), vid } }
    case kinds.voice: return { type: 'voice', body: { url, duration: yuyintime } }
    default: return { type: 'text', body: { text: message } }
  }
}

/** Messages of a group that somebody has chosen, in the order of the chat. */
export function namedMessages(data: Data, gid: number, ids: number[], ofKinds: number[]): Message[] {
  return [...new Set(ids)].sort((one, other) => one - other)
    .flatMap(id => data.find(messages, { id, key: groupChatKey(gid) }) ?? [])
    .filter(({ highmode }) => ofKinds.includes(highmode))
}

export function checkRoom(count: number) {
  if (count > MOST_PIECES)
    throw new Refusal(`最多${MOST_PIECES}条正文`)
}

/** Finds uploads by their addresses: only what this member has sent may be named, and what was there before. */
export function ownFiles({ data }: Pick<Call, 'data'>, uid: number, known: CourseBody[] = []) {
  const before = new Set(known.flatMap(({ url, poster }) => [url, poster]))
  return (address: string, kind: keyof typeof families) => {
    if (!address || before.has(address))
      return undefined
    const path = attachmentPath(address)
    const upload = data.find(uploads, { path, uid })
    if (!upload || !mediaType(path).startsWith(families[kind]))
      throw new Refusal('文件无效，请重新上传')
    return upload
  }
}

/** The pieces that a phone sends, each with what else came with it. */
export function readPieces(call: Call, uid: number, given: unknown, known: Piece[]): (Piece & { item: Record<string, unknown> })[] {
  const items = Array.isArray(given) ? given.filter(isFields) : []
  checkRoom(items.length)
  const bodies = known.map(({ body }) => body)
  const fileOf = ownFiles(call, uid, bodies)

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
