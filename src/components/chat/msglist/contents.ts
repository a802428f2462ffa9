/*
 * Picks the component that draws the content of a chat message. `contentOf` tries its sources in a
 * fixed order and the first match decides: recognised cards, kinds that outrank the special type,
 * shared links by their look, other special types, and finally plain messages by kind. The tables
 * hold the choices, so a new type usually needs an entry there and no new branch. An undefined
 * result means that no component fits the message.
 */
import { type Component, type FunctionalComponent, h } from 'vue'
import { cardOf } from '@/core/messageCards'
import type { CardType } from '@/core/messageCards.dto'
import { type ChatMessage, isPlain, kinds } from '@/shared/chat'
import { plainTextToChatHtml } from '@/shared/chat/chatText'
import { isJsonString } from '@/shared/values'
import BindNotice from './BindNotice.vue'
import ExchangeAnswer from './ExchangeAnswer.vue'
import ExchangeCard from './ExchangeCard.vue'
import ImageMessage from './ImageMessage.vue'
import InviteCard from './InviteCard.vue'
import LocationCard from './LocationCard.vue'
import MergedForwardCard from './MergedForwardCard.vue'
import NoticeCard from './NoticeCard.vue'
import ProxyPayCard from './ProxyPayCard.vue'
import RedpacketCard from './RedpacketCard.vue'
import CallCard from './share/CallCard.vue'
import FileCard from './share/FileCard.vue'
import GroupCard from './share/GroupCard.vue'
import LinkCard from './share/LinkCard.vue'
import PictureCard from './share/PictureCard.vue'
import ReadingCard from './share/ReadingCard.vue'
import { type ShareLook, lookOf, shareCardOf } from './share/shareCard'
import SuperfaceMessage from './SuperfaceMessage.vue'
import TaskCard from './TaskCard.vue'
import TextMessage from './TextMessage.vue'
import TransferCard from './TransferCard.vue'
import VideoMessage from './VideoMessage.vue'
import VoiceMessage from './VoiceMessage.vue'

/*
 * The components for the content of a message. Their props are `message` and `own`; `useMessageRow` returns everything
 * else. A component needs a single root element. If `--bubble` is set there to its colour, it gets the bubble's tail.
 */

const ofCard: Record<CardType, Component> = {
  contact_exchange_request: ExchangeCard,
  contact_exchange_reply: ExchangeAnswer,
  task_notification: TaskCard,
  friend_request_notice: NoticeCard,
  advertiser_audit_notice: NoticeCard,
  operator_invite: InviteCard,
}

/** Used for any `special.type`. */
const ofKind: Record<number, Component> = {
  [kinds.forwardBundle]: MergedForwardCard,
  [kinds.operatorBind]: BindNotice,
  [kinds.proxyPay]: ProxyPayCard,
}

/**
 * Consulted only for rows that `isPlain` accepts. For other rows `special.type` decides, whatever
 * their kind.
 */
const ofPlainKind: Record<number, Component> = {
  [kinds.video]: VideoMessage,
  [kinds.image]: ImageMessage,
  [kinds.voice]: VoiceMessage,
}

/**
 * A type may be absent here, unlike in `ofCard` and `ofShare`, whose key types make the compiler
 * demand an entry for each value.
 */
const ofSpecial: Record<string, Component> = {
  transfer: TransferCard,
  redpacket: RedpacketCard,
  location: LocationCard,
  superface: SuperfaceMessage,
}

const ofShare: Record<ShareLook, Component> = {
  reading: ReadingCard,
  picture: PictureCard,
  group: GroupCard,
  call: CallCard,
  file: FileCard,
  link: LinkCard,
}

/** Shows cards of unknown types by their preview text. */
const UnknownCard: FunctionalComponent<{ message: ChatMessage, own: boolean }> = ({ message, own }) =>
  h(TextMessage, { own, message: { ...message, message: plainTextToChatHtml(message.special.simpleContent) } })
// Vue can't see the type parameter at run time. This list separates the two props from the
// attributes that fall through to the text component.
UnknownCard.props = ['message', 'own']

export function contentOf(row: ChatMessage, dialogtype: string): Component | undefined {
  const { highmode, special, message } = row
  const card = cardOf(row)
  // A `task_notification` has two looks: the notice layout inside a dialog of type `task_notice`,
  // and the task card everywhere else.
  if (card)
    return card.type === 'task_notification' && dialogtype === 'task_notice' ? NoticeCard : ofCard[card.type]
  // Has to stay above the checks of `special.type`, or a forwarded bundle with a special type
  // would be drawn as something else.
  if (ofKind[highmode])
    return ofKind[highmode]
  if (special.type === 'shareinfo')
    return ofShare[lookOf(shareCardOf(row))]
  // Without an entry the preview text is the last resort; if that is empty too, the row gets no
  // component.
  if (!isPlain(row))
    return ofSpecial[special.type] ?? (special.simpleContent ? UnknownCard : undefined)
  // JSON of an unknown card isn't shown as text.
  return ofPlainKind[highmode] ?? (highmode > kinds.text && isJsonString(message) ? undefined : TextMessage)
}
