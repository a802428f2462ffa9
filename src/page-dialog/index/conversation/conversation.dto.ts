import type { ServerReply } from '@/core/reply.dto'
import type { ChatMessage } from '@/shared/chat'
import type { ShortcutMenuItem } from '../menus/chatMenus.dto'

/** The other member of a private chat. */
export interface Peer {
  uid: number
  avatar: string
  /** the peer's address on the socket */
  usersign: string
  /** the next three are absent when the server only sends them with the peer's profile */
  is_friend?: boolean
  authenticated?: boolean
  /** 0: banned */
  status?: number
}

/** The group of a group chat; its id is 0 elsewhere. */
export interface GroupInfo {
  id: number
  /** the founder */
  uid: number
  pic?: string
  /** HTML */
  notice: string
  /** changes with the notice */
  noticedate: number
  description_img: string
  float_icon?: Record<string, unknown>
}

/** The server's routes for this conversation. */
export interface PostApi {
  message: string
  location: string
  readMsg: string
}

export interface CustomMenu {
  icon: string
  name: string
  pageUrl: string
}

/** The conversation as the server sends it; each load replaces the whole record. */
export interface DialogReply {
  title: string
  /** oldest first */
  messages: ChatMessage[]
  /** the highest server id among the messages, 0 for none */
  lastid: number
  /** the cursor for older messages, 0 when there are none */
  firstid: number
  postApi?: Partial<PostApi>
  /** the signed-in member's own picture */
  avatar: string
  member?: Peer
  group: GroupInfo
  ismanager: boolean
  /** read marks are shown */
  showread: boolean
  /** false: the member may not write */
  canpost?: boolean
  cantpostText?: string
  mute_schedule?: { enabled: number, start: number, end: number }
  noticePopupQuota?: number
  menu?: ShortcutMenuItem[]
  owner_is_provider?: boolean
  provider_owner_uid?: number
  customMenus: CustomMenu[]
  safeRemind?: string
  /** picture quality in percent, 0 = uncompressed */
  imgcompress: number
  /** kinds that can't be forwarded */
  disableShare: number[]
  isreport: boolean
}

/** The composer's content, and the body of the request that sends a message. */
export interface PostData {
  /** the editor's HTML, or the path of an uploaded file */
  message: string
  /** mentioned uids joined by ",", or "all" */
  at: string
  vid: number
  /** one of `kinds` */
  highmode: number
  /** milliseconds */
  yuyintime: number
  dialogtype: string
  exkey: string
  /** the quoted member, "：" and the quoted text */
  quote: string
  /** the quoted message */
  quotemid?: number
  cid: number
}

export interface PostReply extends ServerReply {
  status?: number
  socketdata?: { content: Record<string, unknown>, to: number | string }
  touid?: number | string
  socketurl?: string
}

/** The reply to a message that the server refuses. */
export interface Refusal {
  message: string
  /** false: the server will refuse the next messages as well */
  canpost?: boolean
}

export interface HistoryPage {
  /** 0: there are no older messages */
  count: number
  firstid: number
  messages: ChatMessage[]
}

/** The messages after a given one. */
export interface ArrivalsReply extends ServerReply {
  /** a text when there are no new messages or the member has no access any more */
  message?: { lastmid: number, messages: ChatMessage[] } | string
}
