export type DialogType = 'normal' | 'group' | 'wallet_notice' | 'task_notice'

/** The kinds of messages, `highmode` of a message. */
export const kinds = {
  plain: 0,
  text: 1,
  video: 2,
  transfer: 3,
  image: 4,
  voice: 5,
  redpacket: 6,
  location: 7,
  system: 8,
  linkCard: 9,
  exchangeRequest: 10,
  exchangeReply: 11,
  walletNotice: 21,
  forwardBundle: 22,
  taskNotice: 37,
  operatorBind: 38,
  proxyPay: 41,
  operatorInvite: 42,
} as const

/** The state of a voice message, in `special.value` of the message. */
export const voiceStates = { unread: 0, playing: 1, played: 2, paused: 3 } as const

/** The fields that the server adds to a red packet. */
interface MarkedPacket {
  /** the viewing member has opened it, or it can no longer be opened */
  grabed?: boolean
}

export interface MessageSpecial {
  /** "normal" for plain kinds */
  type: string
  /** the fields of a card, which depend on its kind */
  value?: MarkedPacket | object | string | number | null
  /** the preview text for lists and quotes */
  simpleContent?: string
  /** how much of a file has been uploaded, in percent */
  progress?: number
  /** pixels of a picture or a video, so that its row has the right height before it loads */
  width?: number
  height?: number
}

export interface ChatMessage {
  /** "temp…" while the message is being sent, "tmp_…" in a course that isn't saved */
  id: number | `temp${string}` | `tmp_${number}`
  /** 0 marks a system line */
  uid: number
  touid: number
  /** the group, 0 in a private chat */
  gid: number
  nickname: string
  /** the sender's address at an outside account, or the uid */
  openid?: number | string
  avatar: string
  /** seconds; 0 while the message is being sent */
  addtime: number
  dateline?: number
  datetime: string
  /** one of `kinds` */
  highmode: number
  /** HTML text, a media address or the JSON text of a card */
  message: string
  /** the recording of this phone */
  mediaid?: string
  /** the stored video, 0 until it is uploaded */
  vid: number
  poster: string
  /** seconds */
  yuyintime: number
  /** mentioned uids joined by ",", or "all"; empty or 0 without mentions */
  at: number | string
  /** the quoted line: name, "：" and text */
  quote?: string
  /** the quoted message */
  quotemid?: number
  subtitle?: string
  /** 1 sent, 0 sending, -1 failed */
  status: number
  /** the phone couldn't store it, so it is lost if the app closes before it is sent */
  unstored?: boolean
  /** number of readers in a group; 0 or 1 in a private chat */
  isread: number
  /** the link that a tap on a text opens; set by the sender, so it isn't trusted */
  url: string
  /** 1 while the sender may still take the message back */
  cancel?: number
  /** in the line about a new group member: who has invited them */
  invite_uid?: number
  invite_nickname?: string
  warned?: number
  uniacid?: number
  special: MessageSpecial
}

/** A message that is shown outside its conversation `chatid`. The `id` is 0 when it no longer exists. */
export type SingleMessage = ChatMessage & { chatid: number } | { id: 0 }

/** Whether the `highmode` alone says how a message is shown. Servers may leave out the `special` of such a message. */
export const isPlain = ({ special: { type } }: Pick<ChatMessage, 'special'>) => !type || type === 'normal'

/** Seconds in which members may recall their own messages. */
const RECALL_WINDOW = 120

const recallable: number[] = [kinds.plain, kinds.text, kinds.video, kinds.image, kinds.voice, kinds.location, kinds.linkCard, kinds.forwardBundle]

/** "admin": a manager of the group may recall anybody's messages at any time */
export type RecallMode = 'self' | 'admin'

/** Whether a member may recall a message, and in which role. */
export function canRecall(
  { uid, highmode, addtime }: Pick<ChatMessage, 'uid' | 'highmode' | 'addtime'>,
  viewer: { userId: number, isManager?: boolean },
  now = Math.floor(Date.now() / 1000),
): RecallMode | undefined {
  if (!uid || highmode === kinds.system)
    return undefined
  if (viewer.isManager)
    return 'admin'
  const isFresh = addtime > 0 && now - addtime <= RECALL_WINDOW
  return uid === viewer.userId && recallable.includes(highmode) && isFresh ? 'self' : undefined
}

/** One row of the conversation list. */
export interface DialogRow {
  /** the peer's uid or the group's id; 0 for the notice conversations */
  cid: number
  type: string
  title: string
  avatar: string
  nicknametext: string
  message: string
  muted: number
  noread: number
  istop: number
  is_s: number
  is_operator: number
  /** seconds */
  addtime: number
  dateline: number
  datetime: string
  url: string
  messagePreviewRed?: boolean
  tags?: string
  isDraft?: boolean
  spct?: string
  last_message_id?: number | string
  lastMessageId?: number | string
  message_id?: number | string
  msgid?: number | string
  mid?: number | string
}

/** The key of a conversation in the whole app: its type directly followed by its id. */
export function conversationKey({ type, cid }: { type: string, cid: number | string }): string {
  return `${type}${cid || 0}`
}

/** Whether a conversation has only notices of the system. Every member has these; their id is 0. */
export function isNotice({ type }: { type: string }): boolean {
  return type === 'wallet_notice' || type === 'task_notice'
}
