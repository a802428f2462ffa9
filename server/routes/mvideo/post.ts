/*
 * Passes a video draft to the app, publishes what the app sends in, and then tells the app to go
 * back.
 */
import { videoDraft, publishVideo } from '../../moments/videoPosting'
import type { Routes } from '../../routing'
import { success } from '../../routing'

export const routes: Routes = {
  'mvideo/post': call => success('', { data: videoDraft(call) }),

  'mvideo/save'(call) {
    publishVideo(call)
    return success('发布成功', { redirect: 'back' })
  },
}
