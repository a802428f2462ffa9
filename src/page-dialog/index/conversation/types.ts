import type { AvatarPress, MenuRequest } from '@/components/chat/msglist/types'
import type { DialogType } from '@/shared/chat'
import type { DialogReply, PostApi, PostData } from './conversation.dto'

/** The one record of an open conversation. Each concern works on it; later ones join it the same way. */
export interface ConversationRecord {
  /** whose conversation it is; a page may outlive its session for a moment */
  owner: number
  /** the peer, the group, or 0 for notices */
  chatid: number
  type: DialogType
  /** of this conversation among all */
  key: string
  /** for the tool grid: 1 private, 2 group, 3 wallet notices, 4 task notices */
  dialogId: number
  /** the server has answered once */
  inited: boolean
  /** nothing came, and nothing is there to show */
  loadFailed: boolean
  /** the page is on top */
  inDialog: boolean
  data: DialogReply
  /** the phone's copy may be outdated: only what the server doesn't hold is shown of it until the server has answered */
  withheld: boolean
  /** the member has emptied the conversation up to this message */
  cleared: number
  postApi: PostApi
  postdata: PostData
  /** the member reads older messages: new ones don't move the list */
  viewHistory: boolean
  loadingHistory: boolean
  /** the newest message that the member has had before their eyes */
  readid: number
  /** the safety reminder has been shown in this conversation */
  chatHasRemain: boolean
  /** the message to show on opening, by its id or by its red packet */
  locateRedpacketMid: number
  locateRedpacketRid: number
  /** the message that is drawn highlighted */
  highlightMid: number
  /** every picture that is loaded, oldest first, for the viewer */
  chatimages: string[]
  /** the held message with its menu */
  pressed?: MenuRequest
  /** the red packet that the member has tapped, 0 for none */
  redpacket: number
  /** whose picture was held last */
  pressedMember?: AvatarPress
  /** the open overlay, empty for none */
  showmodal: string
  /** why the phone asks for a permission, empty for the usual reason */
  authorizeText: string
}
