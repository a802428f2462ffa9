import { request } from '@/platform/http'
import { url } from './addresses'
import { credentialsFor } from './credentials'
import { state } from './state'

const RETRY_DELAY = 15_000

/**
 * Ends the member's session on the server and retries until the request succeeds. The credentials stay in memory only,
 * so that nothing of the member remains on the phone.
 */
export function endSession(): void {
  const { uid } = state.userinfo
  const address = url('member/logout')
  const { headers, authkey } = credentialsFor(address)
  if (authkey === undefined)
    return
  const send = () => request({ url: address, data: { inajax: 1, deviceplatform: state.device, authkey }, headers, allowText: true })
    .catch(() => setTimeout(retryUnlessSignedIn, RETRY_DELAY))
  // A new sign-in has ended the old session already, and some servers would now end the new one.
  const retryUnlessSignedIn = () => state.userinfo.uid === uid ? undefined : send()
  void send()
}
