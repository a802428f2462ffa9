/*
 * Lets a client ask whether its session still holds: signedIn refuses the request otherwise.
 */
import type { Routes } from '../routing'
import { signedIn, success } from '../routing'

export const routes: Routes = {
  checkclient(call) {
    signedIn(call)
    return success('已登录')
  },
}
