import type { AvatarPress, MenuRequest } from '@/components/chat/msglist/types'
import type { DialogType } from '@/shared/chat'
import type { DialogReply, PostApi, PostData } from './conversation.dto'

/** The state of an open conversation, which all its composables share. */
export interface ConversationRecord {
  /** uid of the member who opened the conversation; the page may stay open for a moment after that member signs out */
  owner: number
  /** the peer, the group, or 0 for notices */
  chatid: number
  type: DialogType
  /** as `conversationKey` returns it */
  key: string
  /** selects the tool grid: 1 private, 2 group, 3 wallet notices, 4 task notices */
  dialogId: number
  /** the conversation has been loaded from the server */
  inited: boolean
  /** the rows are known to have no gap: the last load succeeded, and the socket has stayed connected since */
  isCurrent: boolean
  /** the first load has failed */
  loadFailed: boolean
  /** the page is visible */
  inDialog: boolean
  data: DialogReply
  /** the cached messages may be outdated: only unsent ones are shown until the server has replied */
  showsUnsentOnly: boolean
  postApi: PostApi
  postdata: PostData
  /** the member reads older messages: new ones don't move the list */
  viewHistory: boolean
  /** the member is selecting messages */
  selecting: boolean
  loadingHistory: boolean
  /** id of the newest message that the member has seen */
  readid: number
  /** the safety reminder has been shown in this conversation */
  chatHasRemain: boolean
  /** the message to scroll to after opening, by its id or by its red packet */
  locateRedpacketMid: number
  locateRedpacketRid: number
  /** the highlighted message */
  highlightMid: number
  /** addresses of all loaded pictures, oldest first, for the picture viewer */
  chatimages: string[]
  /** the message whose menu is open after a long press */
  pressed?: MenuRequest
  /** id of the red packet that the member has opened, 0 for none */
  redpacket: number
  /** the member whose avatar was long-pressed last */
  pressedMember?: AvatarPress
  /** name of the open overlay, empty for none */
  showmodal: string
  /** why the app asks for a permission, empty for the default text */
  authorizeText: string
}
