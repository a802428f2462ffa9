import type { ChatMessage } from '@/shared/chat'
import { isRecord, parseRecord, toInteger } from '@/shared/values'

/** Servers still send the first wording. */
const rewordings: Record<string, string> = {
  '您已与专属运营师终身绑定，开启陪跑服务': '您已与专属运营师建立终身陪跑关系，开启陪跑服务',
}

/** The two members read different texts. */
function textFor(viewer: number, notice: unknown): string {
  if (!isRecord(notice) || notice.type !== 'operator_bind_notice')
    return ''
  return String((toInteger(notice.user_uid) === viewer ? notice.user_text : notice.operator_text) ?? '')
}

/** What a notice about a new operator says to the member who reads it. */
export function bindNoticeText({ special, message }: Pick<ChatMessage, 'special' | 'message'>, viewer: number): string {
  const written = typeof message === 'string' && !message.trim().startsWith('{') ? message : ''
  return textFor(viewer, special.value)
    || textFor(viewer, parseRecord(message))
    || (rewordings[written] ?? written)
    || '陪跑服务已开启'
}
