import { type ChatMessage, kinds } from '../chat'
import { parseRecord } from '../values'
import { htmlToPlainText } from './chatText'

/** Preview texts of the message kinds that are uploads. */
export const mediaLabels: Record<number, string> = { [kinds.voice]: '[语音]', [kinds.image]: '[图片]', [kinds.video]: '[视频]' }

/** The name of the animated emoji if the message consists of nothing else. */
export function superfaceOf(message: string): string | undefined {
  return /^(?:<p>)?\[superface_([a-z]+)\](?:<\/p>)?$/.exec(message)?.[1]
}

/** The plain text of a message on one line. Pictures within texts are always emojis. */
function textLine(html: string): string {
  return htmlToPlainText(html.replace(/<img\b[^<>]*>|\[face_\w+\]/gi, '[表情]')).replace(/\s+/g, ' ')
}

/** The preview of a message in lists, quotes and notifications. Some cards have a preview of their own. */
export function previewText({ highmode, message }: Pick<ChatMessage, 'highmode' | 'message'>): string {
  if (highmode === kinds.forwardBundle)
    return '[聊天记录]'
  if (highmode > kinds.text && parseRecord(message))
    return ''
  return mediaLabels[highmode] ?? (superfaceOf(message) ? '[超级表情]' : textLine(message))
}
