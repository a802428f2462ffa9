import { request } from '@/platform/http'
import { url } from './addresses'
import { credentialsFor } from './credentials'
import { state } from './state'

const retryDelay = 15_000

/**
 * Tells the server that the member's session is over, again until it hears. The session is remembered only in
 * memory: nothing on the phone tells later who was here.
 */
export function endSession(): void {
  const { uid } = state.userinfo
  const address = url('member/logout')
  const { headers, authkey } = credentialsFor(address)
  if (authkey === undefined)
    return
  const tell = () => request({ url: address, data: { inajax: 1, deviceplatform: state.device, authkey }, headers })
    .catch(() => setTimeout(tellUnlessBack, retryDelay))
  // Signing in again has ended the old session, and some servers would end the new one now.
  const tellUnlessBack = () => state.userinfo.uid === uid ? undefined : tell()
  void tell()
}
