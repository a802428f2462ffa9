import { type ChatMessage, kinds } from '../chat'
import { htmlToPlainText } from './chatText'

/** The kinds of messages that are uploads. */
export const mediaLabels: Record<number, string> = { [kinds.voice]: '[语音]', [kinds.image]: '[图片]', [kinds.video]: '[视频]' }

/** The animated face that a message is, if it is nothing else. */
export function superfaceOf(message: string): string | undefined {
  return /^(?:<p>)?\[superface_([a-z]+)\](?:<\/p>)?$/.exec(message)?.[1]
}

/** The words of a text on one line. The only pictures within texts are faces. */
export function textLine(html: string): string {
  return htmlToPlainText(html.replace(/<img\b[^<>]*>|\[face_\w+\]/gi, '[表情]')).replace(/\s+/g, ' ')
}

/** The line that stands for a message in lists, quotes and notices, unless its card brings one. */
export function previewText({ highmode, message }: Pick<ChatMessage, 'highmode' | 'message'>): string {
  return mediaLabels[highmode] ?? (superfaceOf(message) ? '[超级表情]' : textLine(message))
}
