import type { MomentComment } from '@/components/moments/moment/moment.dto'
import { core } from '@/core'
import type { VideoComments } from '../player.dto'

/**
 * The comments on a video from the newest one back to the comment `cid`, or to those before `after`. Undefined if the
 * server refuses.
 */
export async function loadCommentsBackTo(aid: number, cid: number, after = Infinity): Promise<MomentComment[] | undefined> {
  const known = new Map<number, MomentComment>()
  for (let page = 1; ; page++) {
    const reply = await core.get<VideoComments>('comment', { page, type: 'video', aid }, { quiet: true })
    if (core.isServerReply(reply))
      return
    const added = reply.comments.filter(({ id }) => !known.has(id))
    added.forEach(comment => known.set(comment.id, comment))
    if (!added.length || added.some(({ id }) => cid ? id === cid : id <= after))
      return [...known.values()]
  }
}
