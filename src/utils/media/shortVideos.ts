import { viewerKey } from '@/core/cache'

declare module '@/platform/events' {
  interface AppEvents {
    /** The member has published a video, perhaps anew, or made it private. */
    VideoRefresh: { vid: number }
    /** The member has deleted a video. */
    removeVideo: { vid: number }
  }
}

/** What the player comes back to; its `microVideo` also tells the publish page that the member watches short videos. */
export const playerStateKey = () => viewerKey('microVideoPlayer')
/** The list that an author's page hands to the player. */
export const PLAY_LIST_KEY = 'microVideoPlayList'
