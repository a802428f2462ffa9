import { emit } from '@/platform/events'
import { isRecord } from '@/shared/values'
import { cacheremove, cacheset } from './cache'
import { CallFailed } from './callFailed'
import type { FriendGroup, FriendListReply } from './friends.dto'
import { isServerReply, report } from './replies'
import type { ServerReply } from './reply.dto'
import { get } from './requests'
import { state } from './state'
import { friendsKey } from './storageKeys'

export interface FriendListSnapshot {
  list: FriendGroup[]
  totals: number
  /** of all groups, in their order */
  uids: number[]
}

/** Why the friend list has changed. */
interface FriendListChange {
  reason?: string
  revision?: number | string
  peer?: number
}

declare module '@/platform/events' {
  interface AppEvents {
    SyncFriendList: FriendListSnapshot | FriendListChange | undefined
  }
}

/** To be called after friends were added, removed or renamed: discards the cached list and notifies the app. */
export function friendsChanged(change: FriendListChange) {
  cacheremove(friendsKey(state.userinfo.uid))
  invalidateFriendRequest()
  emit('SyncFriendList', change)
}

interface FriendRequest {
  uid: number
  answer?: Promise<FriendListSnapshot | undefined>
}

let running: FriendRequest | undefined

/**
 * The member's friends. Concurrent calls share one request. Gives undefined when the request failed (the member has
 * seen why) or another member has signed in meanwhile.
 */
export function initFriends(): Promise<FriendListSnapshot | undefined> {
  const { uid } = state.userinfo
  if (!uid)
    return Promise.resolve({ list: [], totals: 0, uids: [] })
  if (running && running.uid !== uid)
    invalidateFriendRequest()
  if (running?.answer)
    return running.answer

  const request: FriendRequest = { uid }
  running = request
  request.answer = load(request)
  return request.answer
}

/** Discards the running request and the friends known so far. */
export function invalidateFriendRequest() {
  running = undefined
  state.userFriendUids = []
}

const isFriendList = (reply: unknown): reply is FriendListReply => isRecord(reply) && !isServerReply(reply)

async function load(request: FriendRequest): Promise<FriendListSnapshot | undefined> {
  const isCurrent = () => running === request && state.userinfo.uid === request.uid
  try {
    const reply = await get<FriendListReply | ServerReply>('friend')
    if (!isCurrent())
      return undefined
    running = undefined
    if (isFriendList(reply))
      return publish(request.uid, reply)
    report(reply)
  }
  catch (error) {
    // The core has shown the message of a `CallFailed`.
    if (!(error instanceof CallFailed))
      throw error
  }
  finally {
    if (running === request)
      running = undefined
  }
}

function publish(uid: number, { data: list, totals }: FriendListReply): FriendListSnapshot {
  const uids = list.flatMap(group => group.list.map(row => row.fuid))
  const snapshot = { list, totals, uids }
  if (list.length)
    void cacheset(friendsKey(uid), snapshot)
  else
    cacheremove(friendsKey(uid))
  state.userFriendUids = uids
  emit('SyncFriendList', snapshot)
  return snapshot
}
