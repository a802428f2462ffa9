import type { ChatMessage, MessageSpecial } from '@/core/conversationCache'

/**
 * One message as the server stores it, the phone keeps it and the bubble draws it. Its `highmode` is the kind
 * (see kinds.ts); `special` describes cards and is `{ type: 'normal', value: '' }` for plain kinds.
 */
export type { ChatMessage, MessageSpecial }

/** What `special.value` holds, by `special.type`. Voice messages keep a `VoiceState` under "normal". */
export interface SpecialValues {
  normal: VoiceState | ''
  /** the name of the animated face */
  superface: string
  transfer: TransferValue
  redpacket: RedpacketValue
  location: LocationValue
}

/** 0 unread, 1 playing, 2 played, 3 paused */
export type VoiceState = 0 | 1 | 2 | 3

export interface TransferValue {
  amount: number | string
  remark?: string
}

export interface RedpacketValue {
  id: number
  remark?: string
  /** the viewing member has opened it */
  grabed?: boolean | number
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

export type DialogType = 'normal' | 'group' | 'wallet_notice' | 'task_notice'

export interface PlayAudio {
  index: number
  messageId: ChatMessage['id']
  message: ChatMessage
}

export interface SpecialAction {
  type: 'showredpacket'
  index: number | string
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
  rect?: { left: number, top: number, right: number, bottom: number, width: number, height: number }
}

/** Where the menu of a pressed message goes, in pixels. */
export interface MenuRequest {
  index: number | string
  left: number
  /** from the bottom of the window */
  bottom: number
  /** "popup": below the row instead of above it */
  extra: '' | 'popup'
}
