import type { Conversation } from './data/conversations'
import type { Group } from './data/groups'
import type { Friendship, Member } from './data/members'
import type { Site } from './data/site'
import type { SocketEvent, WaitingEvent } from './outbox'
import type { Session } from './sessions'
import { sampleGroups } from './data/groups'
import { sampleConversations } from './data/history'
import { sampleFriendships, sampleMembers } from './data/members'
import { sampleSite } from './data/site'
import { Outbox } from './outbox'

/** Everything that a restart must not lose: plain JSON, one field a kind. */
export interface Records {
  site: Site
  members: Member[]
  friendships: Friendship[]
  groups: Group[]
  /** by the keys of data/conversations.ts */
  conversations: Record<string, Conversation>
  sessions: Session[]
  waiting: Record<number, WaitingEvent[]>
  lastId: number
}

export interface Data extends Records {
  /** Delivers an event to a member's phone, now or when it is back. */
  push: (uid: number, event: SocketEvent) => void
  /** Delivers an event that only counts now: a member who isn't connected never gets it. */
  signal: (uid: number, event: SocketEvent) => void
  isOnline: (uid: number) => boolean
  /** A fresh id, unique among all kinds of records. */
  nextId: () => number
  outbox: Outbox
}

export function sampleRecords(): Records {
  const groups = sampleGroups()
  return {
    site: sampleSite(),
    members: sampleMembers(),
    friendships: sampleFriendships(),
    groups,
    conversations: sampleConversations(groups),
    sessions: [],
    waiting: {},
    lastId: 1000,
  }
}

export function createData(records: Records = sampleRecords()): Data {
  const outbox = new Outbox(records.waiting)
  const data: Data = {
    ...records,
    push: (uid, event) => outbox.push(uid, event),
    signal: (uid, event) => outbox.signal(uid, event),
    isOnline: uid => outbox.isOnline(uid),
    nextId: () => ++data.lastId,
    outbox,
  }
  return data
}
