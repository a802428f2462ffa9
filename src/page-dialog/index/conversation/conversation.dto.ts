import type { ChatMessage } from '@/shared/chat'
import type { ServerReply } from '@/core/reply.dto'
import type { ShortcutMenuItem } from '../menus/chatMenus.dto'

/** The other member of a private chat. */
export interface Peer {
  uid: number
  avatar: string
  /** the peer's address on the socket */
  usersign: string
  /** the next three are absent where the server leaves them to the peer's profile */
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

/** The server's routes that this conversation works with. */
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

/** The conversation as the server describes it; each load replaces it as a whole. */
export interface DialogReply {
  title: string
  /** oldest first; those still unsent stand where they were written */
  messages: ChatMessage[]
  /** the highest stored id that is held, 0 for none */
  lastid: number
  /** where older history begins, 0 when there is none left */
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
  /** picture quality in percent, 0 = as picked */
  imgcompress: number
  /** kinds that can't be forwarded */
  disableShare: number[]
  isreport: boolean
}

/** What the composer holds, and the body of a message on its way to the server. */
export interface PostData {
  /** the editor's HTML, or the stored path of a medium */
  message: string
  /** mentioned uids joined by ",", or "all" */
  at: string
  vid: number
  /** the kind of the message */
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

/** The answer to a message that isn't taken. */
export interface Refusal {
  message: string
  /** false: nor will the next ones be */
  canpost?: boolean
}

export interface HistoryPage {
  /** 0: nothing older */
  count: number
  firstid: number
  messages: ChatMessage[]
}

/** What has come since a message. */
export interface ArrivalsReply extends ServerReply {
  /** a text when there is nothing, or nothing more to come */
  message?: { lastmid: number, messages: ChatMessage[] } | string
}
