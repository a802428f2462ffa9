/*
 * Passes each application message of the server on to the rest of the app and then does the app's
 * own work for it: caches, friend list, notifications and calls. `Received` is the entry; it
 * records a pending conversation, emits the event and finally runs the handler for its type. The
 * shared `client` tells which conversation is open and which are muted. The recording and the
 * handler each run guarded, so that an error in one doesn't keep the other from running.
 */
import { cacheremove } from '@/core/cache'
import { changeCachedRows, withRecalled } from '@/core/conversationCache'
import { friendsChanged, initFriends } from '@/core/friends'
import { page } from '@/core/navigation'
import { pendingConversationContext, recordPendingConversation } from '@/core/pendingConversations'
import { shapeOf } from '@/core/shapes'
import { state } from '@/core/state'
import { friendsKey, groupMembersKey } from '@/core/storageKeys'
import { type AppEvents, emit } from '@/platform/events'
import { conversationKey } from '@/shared/chat'
import { client } from './client'
import { isContactExchange, patchConversation } from './contactExchange'
import type { SocketEvent } from './events'
import type { CallInvitation, CallSignal, DialogEvent, FriendRequestEvent, FriendsChangedEvent, MessageUpdate, RecallEvent } from './events.dto'
import { receiveCall, receiveCallSignal } from './incomingCalls'
import { announceFriendRequest, announceMessage } from './notifications'

/**
 * The messages that `handle` has a case for. Other types are emitted only.
 */
type AppMessage = DialogEvent | MessageUpdate | FriendRequestEvent | FriendsChangedEvent | CallInvitation | CallSignal
  | RecallEvent & { type: 'canclechat' } | { type: 'friend.block.updated' | 'friend.block.received' }

/** The declared payloads of all socket events. */
const messages = shapeOf<{ [Name in keyof AppEvents as Name extends `SR${string}` ? Name : never]?: AppEvents[Name] }>()

/** Handles one message of the server: emits it as "SR" and its type, then runs the app's own handler. */
export function Received(event: SocketEvent): void {
  const { type } = event
  // Heartbeats only mark the connection as alive and are never emitted.
  if (type === 'Message/Heartbeat') {
    client.Heartbeat = true
    client.Connected = true
    return
  }
  // The presence of the field counts, not its value: `IsDebug: false` is logged too.
  if ('IsDebug' in event)
    console.log('Socket event:', type)
  if (!type)
    return

  messages.take({ [`SR${type}`]: event })
  const message = event as unknown as AppMessage
  // Has to come before the emit, so that listeners of "SRdialog" find the record on the event.
  if (message.type === 'dialog')
    attempt(() => recordPending(message))
  emit(`SR${type}`, event)
  attempt(() => handle(message))
}

/** Runs a step. An error is logged and doesn't stop the other steps. */
function attempt(step: () => void) {
  // Catches only what is thrown synchronously. A step that starts a promise must handle its
  // rejection itself, as `refreshFriends` does.
  try {
    step()
  }
  catch (error) {
    console.error('A socket message was not handled:', error)
  }
}

function handle(message: AppMessage) {
  switch (message.type) {
    case 'dialog': return receiveMessage(message)
    case 'canclechat': return changeCachedRows(message.dialogtype, message.dialogid, rows => withRecalled(rows, message.mid, message.spct))
    case 'updatemessage': return updateContactExchange(message)
    case 'makefriend': return announceFriendRequest(message)
    case 'trtcinvite': return receiveCall(message)
    case 'trtc': return receiveCallSignal(message)
    // `||` also replaces 0 and empty strings, so a revision of 0 is passed on as ''.
    case 'friend.contacts.changed': return friendsChanged({ reason: message.reason || 'friend.contacts.changed', revision: message.revision || '', peer: message.peer || 0 })
    case 'friend.block.updated':
    case 'friend.block.received':
      dropFriends()
      refreshFriends()
      // Emitted without waiting for the refresh, which may still be running when listeners are
      // told.
      emit('SyncFriendList', undefined)
  }
}

/**
 * Has the form of `client.ChatId` and the muted ids, such as "normal5" for type "normal" and id 5.
 */
function keyOf({ dialogtype, dialogid }: DialogEvent) {
  return conversationKey({ type: dialogtype, cid: dialogid })
}

/** Stored in a non-enumerable property, so that copies of the event don't include it. */
function recordPending(event: DialogEvent) {
  const key = keyOf(event)
  const value = recordPendingConversation(event, pendingConversationContext(), {
    muted: client.mutedIds.includes(key),
    unread: key !== client.ChatId,
    url: event.url || page('dialog/index', { cid: event.dialogid, type: event.dialogtype }),
  })
  // Without `configurable` and `writable`, which default to false here, recording the same event
  // object a second time would throw.
  Object.defineProperty(event, '__pendingConversationRecord', { value, enumerable: false, writable: true, configurable: true })
}

function receiveMessage(event: DialogEvent) {
  const key = keyOf(event)
  // Done before the return below, so that the cached member list is also dropped for an open or
  // muted group.
  if (event.dialogtype === 'group' && event.joinGroup)
    cacheremove(groupMembersKey(event.dialogid))
  if (key === client.ChatId || client.mutedIds.includes(key))
    return
  if (event.fromPage === 'makeFriend')
    refreshFriends()
  announceMessage(event)
}

/**
 * Handles contact exchanges only. Any other update, or one without `raw`, ends at the check; its
 * listeners have been served by the emit in `Received`.
 */
function updateContactExchange(event: MessageUpdate) {
  if (!isContactExchange(event.raw))
    return
  refreshFriends()
  emit('ContactStatusUpdated')
  patchConversation(event)
}

function dropFriends() {
  cacheremove(friendsKey(state.userinfo.uid))
}

/**
 * Returns at once; the reload goes on in the background.
 */
function refreshFriends() {
  initFriends().catch(error => console.error('The friend list could not be refreshed:', error))
}
