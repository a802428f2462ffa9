import { type Component, type FunctionalComponent, h } from 'vue'
import { type ChatMessage, kinds, type MessageSpecial } from '@/core/chat'
import { type CardType, cardOf } from '@/core/messageCards'
import { isRecord } from '@/core/records'
import { isJsonString } from '@/core/texts'
import { plainTextToChatHtml } from '@/utils/chat/chatText'
import BindNotice from './BindNotice.vue'
import CallCard from './CallCard.vue'
import ExchangeAnswer from './ExchangeAnswer.vue'
import ExchangeCard from './ExchangeCard.vue'
import ImageMessage from './ImageMessage.vue'
import InviteCard from './InviteCard.vue'
import LocationCard from './LocationCard.vue'
import MergedForwardCard from './MergedForwardCard.vue'
import NoticeCard from './NoticeCard.vue'
import ProxyPayCard from './ProxyPayCard.vue'
import RedpacketCard from './RedpacketCard.vue'
import SharedMoment from './SharedMoment.vue'
import SuperfaceMessage from './SuperfaceMessage.vue'
import TaskCard from './TaskCard.vue'
import TextMessage from './TextMessage.vue'
import TransferCard from './TransferCard.vue'
import VideoMessage from './VideoMessage.vue'
import VoiceMessage from './VoiceMessage.vue'

/*
 * What draws a message. Each gets `message` and `own`, and the rest from `useMessageRow`. Its root is one element;
 * with `--bubble` set to its colour there it gets the little tail.
 */

const ofCard: Record<CardType, Component> = {
  contact_exchange_request: ExchangeCard,
  contact_exchange_reply: ExchangeAnswer,
  task_notification: TaskCard,
  friend_request_notice: NoticeCard,
  advertiser_audit_notice: NoticeCard,
  operator_invite: InviteCard,
}

/** whatever their special type */
const ofKind: Record<number, Component> = {
  [kinds.forwardBundle]: MergedForwardCard,
  [kinds.operatorBind]: BindNotice,
  [kinds.proxyPay]: ProxyPayCard,
}

const ofPlainKind: Record<number, Component> = {
  [kinds.video]: VideoMessage,
  [kinds.image]: ImageMessage,
  [kinds.voice]: VoiceMessage,
}

const ofSpecial: Record<string, Component> = {
  transfer: TransferCard,
  redpacket: RedpacketCard,
  location: LocationCard,
  superface: SuperfaceMessage,
}

/** by the `extra` of a shared card, which a call lacks */
const ofShare: Record<string, Component> = {
  call: CallCard,
  'share-moment-card': SharedMoment,
}

/** A card that isn't known here, by the line that stands for it in lists. */
const UnknownCard: FunctionalComponent<{ message: ChatMessage, own: boolean }> = ({ message, own }) =>
  h(TextMessage, { own, message: { ...message, message: plainTextToChatHtml(message.special.simpleContent) } })
UnknownCard.props = ['message', 'own']

function shareKind({ type, value }: MessageSpecial): string {
  if (type !== 'shareinfo' || !isRecord(value))
    return ''
  return isCall(value) ? 'call' : String(value.extra)
}

function isCall({ style = '', title }: Record<string, unknown>) {
  return ['', 'link'].includes(String(style).trim()) && ['语音通话', '视频通话'].includes(String(title).trim())
}

export function contentOf(row: ChatMessage, dialogtype: string): Component | undefined {
  const { highmode, special, message } = row
  const card = cardOf(row)
  if (card)
    return card.type === 'task_notification' && dialogtype === 'task_notice' ? NoticeCard : ofCard[card.type]
  if (ofKind[highmode])
    return ofKind[highmode]
  if (special.type !== 'normal')
    return ofSpecial[special.type] ?? ofShare[shareKind(special)] ?? (special.simpleContent ? UnknownCard : undefined)
  // The body of a card that isn't known here is nothing to read.
  return ofPlainKind[highmode] ?? (highmode > kinds.text && isJsonString(message) ? undefined : TextMessage)
}
