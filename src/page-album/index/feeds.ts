import { toInteger } from '@/shared/values'

export type FeedMode = 'album' | 'friends' | 'timeline'

export interface Feed {
  mode: FeedMode
  /** the server's route */
  route: string
  /** whose feed; 0 for everybody's or the viewer's own */
  uid: number
  /** under which the first page is cached */
  cacheKey: string
}

/** Which feed a page's query asks for. */
export function feedOf(query: Record<string, string>, viewer: number): Feed {
  const requestedUid = toInteger(query.uid)
  if ('friend' in query)
    return { mode: 'friends', route: 'album/friends', uid: requestedUid, cacheKey: `Albumsalbumfriends${viewer}` }
  const mode = query.myself ? 'timeline' : 'album'
  const uid = requestedUid || (mode === 'timeline' ? viewer : 0)
  return { mode, route: 'album', uid, cacheKey: `Albumsalbum${uid || viewer}` }
}
