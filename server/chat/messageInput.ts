/*
 * Turns the parameters of a call into the content of a new message, or throws a `Refusal` if they
 * don't fit. `readMessage` chooses the path by `highmode`: texts go through `readText`, which
 * cleans their HTML, while pictures, videos and voice messages must name a stored upload.
 * Locations come in separately, through `readLocation`. Nothing is stored here; callers get a
 * plain `NewMessage` back.
 */
import { kinds } from '../../src/shared/chat'
import { staticUrl } from '../base/addresses'
import type { NewMessage } from '../data/conversations'
import { isManager } from '../data/groups'
import { type Upload, uploads } from '../data/uploads'
import type { Call } from '../routing'
import { isRecord, Refusal, text, whole } from '../routing'
import { mediaType } from '../site/uploads'
import { cleanText, plainText } from './chatHtml'
import type { Conversation } from './conversations'

const MAX_TEXT_LENGTH = 5000
const MAX_HTML_LENGTH = 50_000
const MAX_QUOTE_LENGTH = 500
const MAX_VOICE_SECONDS = 180
const MAX_NAME_LENGTH = 200

/** The kinds of messages that a member may post; for uploads, the beginning of their media type. */
const uploadTypes: Record<number, string> = { [kinds.plain]: 'text', [kinds.text]: 'text', [kinds.video]: 'video/', [kinds.image]: 'image/', [kinds.voice]: 'audio/' }

/**
 * Both length limits apply to the HTML as received: 20,000 characters of markup pass if at most
 * 5000 remain as plain text. Blankness is judged after cleaning, so that what counts is the HTML
 * that is returned; a picture without any text is enough.
 */
function readText(value: unknown): string {
  const html = text(value)
  if (html.length > MAX_HTML_LENGTH || plainText(html).length > MAX_TEXT_LENGTH)
    throw new Refusal('消息内容过长')
  const message = cleanText(html)
  if (!plainText(message) && !message.includes('<img'))
    throw new Refusal('不能发送空白消息')
  return message
}

function readUpload({ params, data }: Call, fileType: string) {
  const upload = data.find(uploads, { path: text(params.message) })
  if (!upload || !mediaType(upload.path).startsWith(fileType))
    throw new Refusal('文件不存在，请重新上传')
  const { id, path, poster } = upload
  return { message: path, poster, ...fileType === 'video/' && { vid: id }, ...sizeOf(upload) }
}

/** The size of a picture or video, so that the chat can reserve its space before it has loaded. */
export const sizeOf = ({ width, height }: Pick<Upload, 'width' | 'height'>) => width ? { special: { type: 'normal', value: '', width, height } } : undefined

/** A location that a member has chosen on the map. */
export function readLocation({ params }: Call): NewMessage {
  const given = isRecord(params.data) ? params.data : {}
  const [latitude, longitude] = [given.latitude, given.longitude].map(Number)
  const [name, address] = [given.name, given.address].map(value => text(value).slice(0, MAX_NAME_LENGTH))
  // Negated comparisons also refuse NaN, which a missing coordinate becomes; testing for `> 90`
  // would let it through.
  if (!name || !(Math.abs(latitude!) <= 90) || !(Math.abs(longitude!) <= 180))
    throw new Refusal('获取位置失败')
  const value = { name, address, latitude, longitude, cover: staticUrl('images/img_location.jpg') }
  return { highmode: kinds.location, message: '', special: { type: 'location', value, simpleContent: `[位置]${name}` } }
}

/** Validates the message that a member posts. Fields without a value are left out. */
export function readMessage(call: Call, { type, me, group }: Conversation): NewMessage {
  const { params } = call
  const highmode = params.highmode === undefined ? 0 : Number(params.highmode)
  const fileType = Number.isInteger(highmode) ? uploadTypes[highmode] : undefined
  if (!fileType)
    throw new Refusal('不支持的消息类型')
  const quote = text(params.quote).slice(0, MAX_QUOTE_LENGTH)
  const at = text(params.at)
  if (group && at === 'all' && !isManager(call.data, group, me.uid))
    throw new Refusal('只有群主和管理员可以@所有人')
  // Spreading `false`, an empty string or `undefined` adds no field. In a group, an `at` of
  // "12,34" is kept, but a malformed "12," is dropped without an error. A voice message of 250,000
  // ms comes to 250 s and is cut to 180.
  return {
    highmode,
    ...fileType === 'text' ? { message: readText(params.message) } : readUpload(call, fileType),
    ...quote && { quote, quotemid: whole(params.quotemid) },
    ...type === 'group' && at.length <= MAX_TEXT_LENGTH && /^(?:all|\d+(?:,\d+)*)$/.test(at) && { at },
    ...highmode === kinds.voice && { yuyintime: Math.min(MAX_VOICE_SECONDS, Math.max(0, Math.floor(whole(params.yuyintime) / 1000))) },
  }
}
