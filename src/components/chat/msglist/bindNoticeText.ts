import type { ChatMessage } from '@/shared/chat'
import { isRecord, parseRecord, textOf, toInteger } from '@/shared/values'

/** Some servers still send the old text. */
const rewordings: Record<string, string> = {
  '您已与专属运营师终身绑定，开启陪跑服务': '您已与专属运营师建立终身陪跑关系，开启陪跑服务',
}

/** The member and the operator see different texts. */
function textFor(viewer: number, notice: unknown): string {
  if (!isRecord(notice) || notice.type !== 'operator_bind_notice')
    return ''
  return textOf(toInteger(notice.user_uid) === viewer ? notice.user_text : notice.operator_text)
}

/** The text of a notice about a new operator, for the viewing member. */
export function bindNoticeText({ special, message }: Pick<ChatMessage, 'special' | 'message'>, viewer: number): string {
  const written = typeof message === 'string' && !message.trim().startsWith('{') ? message : ''
  return textFor(viewer, special.value)
    || textFor(viewer, parseRecord(message))
    || (rewordings[written] ?? written)
    || '陪跑服务已开启'
}
