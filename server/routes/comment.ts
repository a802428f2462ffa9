/*
 * Lists the comments on a work and lets members write, praise and delete them. Reading works
 * without a session, while the other routes call signedIn first. Those that act on one comment
 * load it through namedComment and then check visibility or the right to remove it before changing
 * anything.
 */
import type { VideoComments } from '../../src/page-player/player.dto'
import { comments } from '../data/comments'
import { countText, praises, togglePraise } from '../data/praises'
import { checkVisible, commentedWork, mayRemove, namedComment, postComment } from '../moments/commenting'
import { removeComment } from '../moments/deletion'
import { commentRecord, commentsBelow } from '../moments/moments'
import { paged } from '../paging'
import type { Routes } from '../routing'
import { Refusal, signedIn, success } from '../routing'

export const routes: Routes = {
  comment(call): VideoComments {
    const { data, member, params } = call
    const work = commentedWork(call, params.type, params.aid)
    const page = paged(call, commentsBelow(data, member, work), 15)
    // The total covers the whole work, not just this page of up to 15, and counts only rows with
    // cid 0 and status 1.
    return { comments: page.list.map(comment => commentRecord(data, member, comment)), total: data.count(comments, { ...work, cid: 0, status: 1 }) }
  },

  'comment/post'(call) {
    postComment(call, signedIn(call).uid)
    return success('评论成功')
  },

  'comment/praise'(call) {
    const { uid } = signedIn(call)
    const comment = namedComment(call)
    // Visibility is checked before the toggle, so a comment hidden from the member can't collect
    // their praise.
    checkVisible(call, comment)
    const { id } = comment
    const isPraised = togglePraise(call.data, 'comment', id, uid)
    // Counted after the toggle, so the number already includes or lacks the member's own praise.
    const count = countText(call.data.count(praises, { type: 'comment', aid: id }))
    return success('', { data: { action: isPraised ? 'praise' : 'cancel', text: count } })
  },

  'comment/delete'(call) {
    signedIn(call)
    const comment = namedComment(call)
    if (!mayRemove(call, comment))
      throw new Refusal('您无权作此操作')
    // The reply gives the number of entries that removeComment reports, which lets the client
    // correct its counter if more than one went.
    return success('删除成功', { data: { dels: removeComment(call.data, comment).length } })
  },
}
