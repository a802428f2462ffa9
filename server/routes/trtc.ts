/*
 * Takes a phone call from opening to its end. Apart from opening, each handler first gets the
 * member and the call from `ownCall`. Answering a call that no longer rings is an error, whereas
 * refusing it or reporting busy then changes nothing and still succeeds.
 */
import { openCallRoom, ownCall } from '../chat/callRooms'
import { endCall, hangUp, isRinging, signalPeer } from '../chat/calls'
import { phoneCalls } from '../data/calls'
import type { Routes } from '../routing'
import { Refusal, success } from '../routing'

export const routes: Routes = {
  'trtc/voice': call => openCallRoom(call, 'voice'),
  'trtc/video': call => openCallRoom(call, 'video'),

  'trtc/answer'(call) {
    const { me, phoneCall } = ownCall(call)
    // Only the callee can answer, and only while it rings. The error tells the phone that there is
    // no call left to join.
    if (phoneCall.callee !== me.uid || !isRinging(phoneCall))
      throw new Refusal('通话已结束')
    // The new state is stored before the other side is told to join.
    call.data.change(phoneCalls, { id: phoneCall.id }, { state: 'talking', answered: Date.now() })
    signalPeer(call.data, phoneCall, me, 'join')
    return success('已接听')
  },

  'trtc/refuse'(call) {
    const { me, phoneCall } = ownCall(call)
    // A late or repeated refusal leaves the call as it is.
    if (phoneCall.callee === me.uid && isRinging(phoneCall))
      endCall(call.data, phoneCall, me, 'refuse')
    return success('已拒绝')
  },

  /**
   * Phones send this automatically when a call arrives during another one. If the member has just opened this same call,
   * it continues.
   */
  'trtc/busy'(call) {
    const { me, phoneCall } = ownCall(call)
    // An answered call is in state `talking`, so a busy report that arrives afterwards doesn't end
    // it.
    if (phoneCall.callee === me.uid && phoneCall.state === 'ringing')
      endCall(call.data, phoneCall, me, 'busy')
    return success('已忽略')
  },

  'trtc/joinRoom'(call) {
    // Stores nothing; the call is looked up only so that `ownCall` can refuse.
    ownCall(call)
    return success('已进入')
  },

  'trtc/leave'(call) {
    const { me, phoneCall } = ownCall(call)
    hangUp(call.data, phoneCall, me)
    return success('通话已结束')
  },
}
