import { emit } from '@/platform/events'
import { cacheremove, cacheset } from './cache'
import { CallFailed } from './callFailed'
import { get } from './requests'
import type { FriendGroup, FriendListReply } from './friends.dto'
import type { ServerReply } from './reply.dto'
import { report, toast } from './replies'
import { state } from './state'
import { isRecord } from '@/shared/values'

export interface FriendListSnapshot {
  list: FriendGroup[]
  totals: number
  /** of all groups, in their order */
  uids: number[]
}

/** Why the friend list has changed, told by whoever noticed it. */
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

/** Somebody has become a friend, stopped being one or been given another name: no copy of the list is right any more. */
export function friendsChanged(change: FriendListChange) {
  cacheremove(`CoreFriends${state.userinfo.uid}`)
  invalidateFriendRequest()
  emit('SyncFriendList', change)
}

interface FriendRequest {
  uid: number
  answer?: Promise<FriendListSnapshot | undefined>
}

let running: FriendRequest | undefined

/**
 * The member's friends. Everyone who asks while a request runs gets its answer; nothing when the list
 * didn't come (the member has been told) or belongs to a member who has left meanwhile.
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

/** Drops the request that runs, whose answer then reaches nobody, and the friends known so far. */
export function invalidateFriendRequest() {
  running = undefined
  state.userFriendUids = []
}

/** A reply with a type says why there is none. */
const isFriendList = (reply: unknown): reply is FriendListReply => isRecord(reply) && !('type' in reply)

async function load(request: FriendRequest): Promise<FriendListSnapshot | undefined> {
  const isCurrent = () => running === request && state.userinfo.uid === request.uid
  try {
    const reply = await get<FriendListReply | ServerReply>('friend', {}, { quiet: true })
    if (!isCurrent())
      return undefined
    running = undefined
    if (isFriendList(reply))
      return publish(request.uid, reply)
    report(reply)
  }
  catch (error) {
    if (!(error instanceof CallFailed))
      throw error
    if (isCurrent() && error.reason !== 'session')
      toast('网络链接失败')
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
    void cacheset(`CoreFriends${uid}`, snapshot)
  else
    cacheremove(`CoreFriends${uid}`)
  state.userFriendUids = uids
  emit('SyncFriendList', snapshot)
  return snapshot
}
