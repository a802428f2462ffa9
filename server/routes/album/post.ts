/*
 * Returns the posting settings on GET and publishes a moment from the call on other methods.
 */
import { postSettings, publishMoment } from '../../moments/posting'
import type { Routes } from '../../routing'
import { success } from '../../routing'

export const routes: Routes = {
  'album/post'(call) {
    if (call.method === 'GET')
      return postSettings(call)
    publishMoment(call)
    return success('发表成功', { redirect: '' })
  },
}
