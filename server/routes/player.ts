import type { PlayerReply } from '../../src/page-player/record'
import type { Routes } from '../routing'
import { shortVideos } from '../data/shortVideos'
import { whole } from '../routing'
import { channelPlayer, findVideo, singlePlayer } from '../shortVideos'

export const playerRoutes: Routes = {
  /** A video of the channels, or one that came with a message or a moment. */
  player(call): PlayerReply {
    const { data, member, params } = call
    const video = findVideo(call, params.vid)
    if (!video)
      return singlePlayer(call, whole(params.vid))
    const views = video.views + Number(video.uid !== member?.uid)
    data.change(shortVideos, { id: video.id }, { views })
    return channelPlayer(call, { ...video, views })
  },
}
