import type { Data } from '../data'

export interface Conversation {
  /** rising ids */
  messages: Message[]
  /** what each member did with it, by uid */
  sides: Record<number, Side>
}

/** A message as it is kept; what most messages don't have is absent. */
export interface Message {
  id: number
  /** the sender, 0 for a line of the system */
  uid: number
  /** the kind */
  highmode: number
  /** HTML text or the path of an upload */
  message: string
  /** seconds */
  addtime: number
  /** mentioned uids joined by ",", or "all" */
  at?: string
  quote?: string
  vid?: number
  /** seconds */
  yuyintime?: number
  /** what a card shows */
  special?: { type: string, value: unknown, simpleContent: string }
}

/** One member's side of a conversation. Each mark is the id of the last message that it covers. */
export interface Side {
  read: number
  /** taken out of the list, until something new arrives */
  removed: number
  /** not there for this member */
  cleared: number
  pinned: boolean
  /** arrives without a sound */
  muted: boolean
}

export const privateKey = (one: number, other: number) => `normal${Math.min(one, other)}-${Math.max(one, other)}`
export const groupKey = (gid: number) => `group${gid}`

export function conversationOf(data: Data, key: string): Conversation {
  return data.conversations[key] ??= { messages: [], sides: {} }
}

export function sideOf(conversation: Conversation, uid: number): Side {
  return conversation.sides[uid] ??= { read: 0, removed: 0, cleared: 0, pinned: false, muted: false }
}

/** Where the messages after an id begin. */
export function indexAfter(messages: Message[], id: number): number {
  let low = 0
  let high = messages.length
  while (low < high) {
    const middle = (low + high) >> 1
    if (messages[middle]!.id > id)
      high = middle
    else
      low = middle + 1
  }
  return low
}

export const after = (messages: Message[], id: number) => messages.slice(indexAfter(messages, id))

export function findMessage(messages: Message[], id: number): Message | undefined {
  const message = messages[indexAfter(messages, id) - 1]
  return message?.id === id ? message : undefined
}

export const newestId = (conversation: Conversation) => conversation.messages.at(-1)?.id ?? 0
