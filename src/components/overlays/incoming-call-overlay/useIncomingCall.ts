import { onScopeDispose, ref, shallowRef } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { useOverlay } from '@/composables/useOverlay'
import { core } from '@/core'
import { useEvent } from '@/platform/events'
import { preparePage } from '@/platform/pages'
import { closeSurfaces } from '@/platform/ui'
import { qamsocket, type IncomingCallInvite } from '@/qamsocket'

/** ms after which an unanswered call is refused */
const RING_TIMEOUT = 30_000

const prepareCallPage = ({ mode }: IncomingCallInvite) => preparePage(mode === 'video' ? 'pages/trtc/videox' : 'pages/trtc/voice')

/** The incoming call that is ringing, until it is answered, refused or cancelled. */
export function useIncomingCall() {
  const invitation = shallowRef<IncomingCallInvite>()
  /** the page for the call couldn't be loaded */
  const failed = ref(false)
  const ringing = useDelay(onRefuse, RING_TIMEOUT)

  function show(invite: IncomingCallInvite) {
    if (!invite.cid || !invite.mode)
      return
    invitation.value = invite
    failed.value = false
    qamsocket.IncomingCall.consumed = true
    ringing.restart()
    void prepareCallPage(invite)
  }

  function hide() {
    ringing.cancel()
    invitation.value = undefined
  }

  /** Returns the call if it still rings, and stops the ringing. */
  function settle() {
    const settled = invitation.value
    if (settled)
      qamsocket.stopIncomingRing()
    return settled
  }

  async function onAccept() {
    const call = invitation.value
    if (!call)
      return
    failed.value = !await prepareCallPage(call)
    // The call may have ended in the meantime.
    if (failed.value || invitation.value !== call)
      return
    settle()
    closeSurfaces()
    core.navito(`trtc/${call.mode}`, { cid: call.cid, fp: call.frompage })
  }

  function onRefuse() {
    const roomid = settle()?.roomid
    if (roomid)
      core.post('trtc/refuse', { roomid }, { quiet: true }).catch(() => {})
  }

  useEvent('IncomingCallReceived', show)
  useEvent('IncomingCallEnded', hide)
  // The back key must not close it: the member has to answer or refuse.
  useOverlay(() => !!invitation.value, () => {})
  onScopeDispose(hide)

  return { invitation, failed, onAccept, onRefuse }
}
