import type {
  CallInvitation,
  CallSignal,
  DialogEvent,
  FriendRequestEvent,
  FriendsChangedEvent,
  GroupNoticeEvent,
  MessageCommand,
  MessageUpdate,
  PageCommand,
  PaymentEvent,
  ReadEvent,
  RecallEvent,
  TypingEvent,
} from './events.dto'

/** One application message of the server. */
export interface SocketEvent {
  type?: string
  [field: string]: unknown
}

export interface CloseReport {
  code: number
  reason: string
}

export interface IncomingCallInvite {
  mode: 'video' | 'voice'
  /** the caller */
  cid: number
  roomid?: number
  nickname: string
  avatar: string
  frompage: string
  mid?: number
}

export interface NotificationRequest {
  messageID: number | string
  title: string
  content: string
  extras: {
    /** the link that a tap opens */
    redirect: string
    id: number
    /** "privateChat", "groupChat", "walletNotice", "makeFriend", "trtcInvite", … */
    mode: string
  }
  /** only on iOS */
  sound?: string
}

declare module '@/platform/events' {
  interface AppEvents {
    QamSocketConnect: { fromId: string }
    QamSocketMessage: SocketEvent
    QamSocketClose: CloseReport
    QamSocketDisconnect: CloseReport
    /** the number of the retry, from 1 to 5 */
    QamSocketRetry: number
    QamSocketError: unknown
    SRdialog: DialogEvent
    SRupdatemessage: MessageUpdate
    SRcanclechat: RecallEvent
    SRsetread: ReadEvent
    SRTyping: TypingEvent
    SRchangeNotice: GroupNoticeEvent
    SRmakefriend: FriendRequestEvent
    'SRfriend.contacts.changed': FriendsChangedEvent
    SRpayresult: PaymentEvent
    SRredirect: PageCommand
    SRmessage: MessageCommand
    addNotification: NotificationRequest
    IncomingCallReceived: IncomingCallInvite
    /** the ringing has ended: the call was answered, refused or cancelled */
    IncomingCallEnded: void
    SRtrtc: CallSignal
    SRtrtcinvite: CallInvitation
    /** a contact exchange was answered */
    ContactStatusUpdated: void
  }
}
