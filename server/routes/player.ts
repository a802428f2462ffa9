/*
 * Opens the player on a video and counts the view first, so the reply is built after the change.
 */
import type { PlayerReply } from '../../src/page-player/player.dto'
import { shortVideos } from '../data/shortVideos'
import { findVideo, playerOf } from '../moments/shortVideos'
import type { Routes } from '../routing'
import { whole } from '../routing'

export const routes: Routes = {
  player(call): PlayerReply {
    const { data, member, params } = call
    const video = findVideo(call, params.vid)
    // Authors don't raise the count of their own video; visitors who aren't signed in do.
    if (video && video.uid !== member?.uid)
      data.change(shortVideos, { id: video.id }, { views: video.views + 1 })
    return playerOf(call, whole(params.vid))
  },
}
