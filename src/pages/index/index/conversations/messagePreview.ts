import { htmlToPlainText } from '@/shared/chat/chatText'
import { parseRecord, textOf } from '@/shared/values'
import { normalizeDialogRedpacketPreview } from '@/utils/chat/redpacketPreview'

const courseTag = '【群课程】'

/** A shared course arrives in PHP's serialization format, which counts the length of a string in bytes. */
function courseTitle(text: string): string {
  const [start, length] = /s:5:"title";s:(\d+):"/.exec(text) ?? []
  if (!start)
    return ''
  const rest = new TextEncoder().encode(text.slice(text.indexOf(start) + start.length))
  return new TextDecoder().decode(rest.subarray(0, Number(length)))
}

function taskText(text: string): string {
  const notice = parseRecord(text)
  return notice?.type === 'task_notification' && notice.message ? '收到新好友请求，请及时点击确认' : '人脉智能推荐'
}

/** Cards arrive as JSON. The list recognises them by a word that occurs nowhere else. */
const cards: [word: string, preview: string | ((text: string) => string)][] = [
  ['proxy_pay_order', '[待付款订单]'],
  ['operator_invite', '[运营师服务邀请]'],
  ['operator_bind_notice', '[陪跑服务已开启]'],
  ['task_notification', taskText],
  ['contact_exchange_request', '您有一条交换请求'],
  ['contact_exchange_reply', '交换请求已处理'],
]

/** The preview of a conversation's last message. Formatting a preview again doesn't change it. */
export function formatMessagePreview(message: unknown, viewer: number): string {
  const text = textOf(message)
  if (text.includes('group/course-detail') && text.includes('s:'))
    return courseTag + courseTitle(text)
  if (text.startsWith('[群课程]'))
    return text.replace('[群课程]', courseTag)
  const [, preview] = cards.find(([word]) => text.includes(word)) ?? []
  if (preview === undefined) {
    // Some servers send the notice about a claimed red packet as HTML.
    const line = text.includes('RP_GRAB:') ? htmlToPlainText(text) : text
    return normalizeDialogRedpacketPreview(line, viewer)
  }
  return typeof preview === 'string' ? preview : preview(text)
}
