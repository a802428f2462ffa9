import type { ChatMessage } from '@/shared/chat'
import type { Rect } from '@/platform/frame'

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
  /** the viewing member; -1 draws every message as another's */
  userId?: number
  /** Only echoed in events. In a list that grows at its top a position would have every row drawn again. */
  msgindex?: number
  /** in an open conversation: with menus, and names only in groups */
  chatevel?: boolean
  /** The host plays the voices, one after the other, as an open conversation does. */
  playsVoices?: boolean
  showRead?: boolean
  /** the conversation */
  chatid?: number
  dialogtype?: string
  /** the message to flash */
  highlightMid?: number
  /** all pictures of the host's list, for the viewer; add to the same list rather than passing a new one */
  chatimages?: string[]
  /** the message of one of them */
  midOfImage?: (address: string) => ChatMessage['id'] | undefined
  isShowTime?: boolean
  /** No member stands behind the pictures: a tap on them leads nowhere. */
  faceless?: boolean
}

export interface MsglistEvents {
  /** the address of a picture that is drawn */
  genimages: [address: string]
  /** in an open conversation; elsewhere a voice plays by itself */
  playaudio: [tap: PlayAudio]
  dospecial: [action: SpecialAction]
  'avatar-longpress': [press: AvatarPress]
  /** a long press on the content asks for the message's menu */
  lotap: [request: MenuRequest]
  /** a tap on the quoted line, with the quoted message */
  quotetap: [mid: number]
  /** an invitation was answered: the message as it reads now */
  'operator-invite-updated': [message: Pick<ChatMessage, 'id' | 'message' | 'special'>]
  /** a tap on the failure mark */
  resend: [id: ChatMessage['id']]
}

export interface PlayAudio {
  index: number
  messageId: ChatMessage['id']
  message: ChatMessage
}

export interface SpecialAction {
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
  /** where the avatar stands on the screen */
  rect?: Rect
}

/** Where the menu of a pressed message goes, in pixels. */
export interface MenuRequest {
  /** the message */
  id: ChatMessage['id']
  index: number
  left: number
  /** from the bottom of the window */
  bottom: number
  /** "popup": below the row instead of above it */
  extra: '' | 'popup'
  /** where the message stands on the screen */
  rect: Rect
}
