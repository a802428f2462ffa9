import { onScopeDispose, ref, shallowRef } from 'vue'
import { core } from '@/core'
import { useEvent } from '@/platform/events'
import { preparePage } from '@/platform/pages'
import { closeSurfaces } from '@/platform/ui'
import { qamsocket, type IncomingCallInvite } from '@/qamsocket'
import { useOverlay } from '@/composables/useOverlay'

const patience = 30_000

const prepareCallPage = ({ mode }: IncomingCallInvite) => preparePage(mode === 'video' ? 'pages/trtc/videox' : 'pages/trtc/voice')

/** The call that rings, until the member or somebody else settles it. */
export function useIncomingCall() {
  const invitation = shallowRef<IncomingCallInvite>()
  /** its page didn't open */
  const failed = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined

  function show(invite: IncomingCallInvite) {
    if (!invite.cid || !invite.mode)
      return
    invitation.value = invite
    failed.value = false
    qamsocket.IncomingCall.consumed = true
    clearTimeout(timer)
    timer = setTimeout(onRefuse, patience)
    void prepareCallPage(invite)
  }

  function hide() {
    clearTimeout(timer)
    invitation.value = undefined
  }

  /** The member's word on it counts once. */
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
    // Meanwhile somebody may have settled it.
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
  // A ringing phone is answered or refused, and not by accident.
  useOverlay(() => !!invitation.value, () => {})
  onScopeDispose(hide)

  return { invitation, failed, onAccept, onRefuse }
}
