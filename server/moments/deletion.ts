import type { Data } from '../base/database'
import { collections } from '../data/collections'
import { comments, type Comment } from '../data/comments'
import { moments, type MomentRow } from '../data/moments'
import { praises } from '../data/praises'
import { shortVideos, videoMarks, type ShortVideoRow } from '../data/shortVideos'

/** Deletes a comment with its answers and their praises. Returns the ids of all deleted comments. */
export function removeComment(data: Data, { id }: Comment): number[] {
  const gone = [id, ...data.rows(comments, { cid: id }).map(answer => answer.id)]
  for (const id of gone) {
    data.remove(comments, { id })
    data.remove(praises, { type: 'comment', aid: id })
  }
  return gone
}

/** Deletes a moment with its comments and praises, also from members' favourites. */
export function removeMoment(data: Data, { id }: MomentRow) {
  data.remove(moments, { id })
  data.remove(praises, { type: 'album', aid: id })
  data.remove(collections, { type: 'album', aid: id })
  for (const comment of data.rows(comments, { type: 'album', aid: id, cid: 0 }))
    removeComment(data, comment)
}

/** Deletes a short video with its comments and praises. The uploaded file stays, since a moment may show it too. */
export function removeShortVideo(data: Data, { id }: ShortVideoRow) {
  data.remove(shortVideos, { id })
  data.remove(videoMarks, { vid: id })
  data.remove(praises, { type: 'mvideo', aid: id })
  for (const comment of data.rows(comments, { type: 'mvideo', aid: id, cid: 0 }))
    removeComment(data, comment)
}
