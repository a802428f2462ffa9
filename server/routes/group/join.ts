/*
 * Shows the join form on GET and submits the join request on other methods, both only for
 * signed-in members.
 */
import { joinForm, requestToJoin } from '../../groups/joining/requests'
import type { Routes } from '../../routing'
import { signedIn } from '../../routing'

export const routes: Routes = {
  'group/join'(call) {
    const me = signedIn(call)
    return call.method === 'GET' ? joinForm(call, me) : requestToJoin(call, me)
  },
}
