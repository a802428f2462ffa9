import type { Rect } from '@/platform/frame'
import type { ChatMessage } from '@/shared/chat'

export interface TransferValue {
  amount: number | string
  remark?: string
}

export interface RedpacketValue {
  id: number
  remark?: string
  /** the viewing member has opened it */
  grabed?: boolean
  /** "netpoints" for a lucky bag */
  pay_asset?: string
}

export interface LocationValue {
  name: string
  address: string
  latitude: number
  longitude: number
  cover?: string
}

export interface MsglistProps {
  message: ChatMessage
  /** the viewing member; -1 shows all messages as received ones */
  userId?: number
  /**
   * Returned in events. Leave it out in lists that grow at the top, where a changed index would render every row again.
   */
  msgindex?: number
  /** the message is part of an open conversation: it has a menu, and the sender's name is only shown in groups */
  chatevel?: boolean
  /** the host plays the voice messages one after the other, as an open conversation does */
  playsVoices?: boolean
  showRead?: boolean
  chatid?: number
  dialogtype?: string
  /** the message to highlight */
  highlightMid?: number
  /**
   * all pictures of the host's list, for the picture viewer; change the array in place, because a new one renders all
   * rows again
   */
  chatimages?: string[]
  /** finds the message of a picture */
  midOfImage?: (address: string) => ChatMessage['id'] | undefined
  isShowTime?: boolean
  /** a tap on an avatar doesn't open the member's page */
  faceless?: boolean
}

export interface MsglistEvents {
  /** the address of a rendered picture */
  genimages: [address: string]
  /** a tap on a voice message that the host plays */
  playaudio: [tap: PlayAudio]
  dospecial: [action: SpecialAction]
  'avatar-longpress': [press: AvatarPress]
  /** a long press on the content asks for the message's menu */
  lotap: [request: MenuRequest]
  /** a tap on the quoted line, with the id of the quoted message */
  quotetap: [mid: number]
  /** the updated message after an invitation was answered */
  'operator-invite-updated': [message: Pick<ChatMessage, 'id' | 'message' | 'special'>]
  /** a tap on the failure mark */
  resend: [id: ChatMessage['id']]
}

interface PlayAudio {
  index: number
  messageId: ChatMessage['id']
  message: ChatMessage
}

interface SpecialAction {
  type: 'showredpacket'
  index: number
  /** the red packet's id */
  value: number
}

export interface AvatarPress {
  uid: number
  nickname: string
  /** the message */
  mid: ChatMessage['id']
  dialogtype: string
  /** position of the avatar on the screen */
  rect?: Rect
}

/** The position of the menu for a long-pressed message, in pixels. */
export interface MenuRequest {
  /** the message */
  id: ChatMessage['id']
  index: number
  left: number
  /** from the bottom of the window */
  bottom: number
  /** "popup": below the row instead of above it */
  extra: '' | 'popup'
  /** position of the message on the screen */
  rect: Rect
}
