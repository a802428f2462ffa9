import type { VideoComments } from '../../src/page-player/player.dto'
import type { Comment } from '../data/comments'
import type { Call, Routes } from '../routing'
import { now } from '../base/dates'
import { comments } from '../data/comments'
import { removeComment } from '../moments/deletion'
import { countText, praises, togglePraise } from '../data/praises'
import { checkText } from '../moderation/flaggedTexts'
import { commentRecord, commentsBelow, mayManage, momentOf } from '../moments/moments'
import { videoOf } from '../moments/shortVideos'
import { paged } from '../paging'
import { isFields, Refusal, signedIn, success, text, whole } from '../routing'

const LONGEST = 300

function commentOf({ data, params }: Call): Comment {
  const comment = data.find(comments, { id: whole(params.cid) })
  if (!comment)
    throw new Refusal('该评论不存在或已删除')
  return comment
}

/** Whoever may not see a work finds no way to its comments either. */
const seen = (call: Call, { type, aid }: Pick<Comment, 'type' | 'aid'>) => type === 'album' ? momentOf(call, aid) : videoOf(call, aid)

function mayRemove(call: Call, comment: Comment) {
  if (comment.uid === call.member?.uid)
    return true
  return comment.type === 'album' ? mayManage(momentOf(call, comment.aid), call.member) : videoOf(call, comment.aid).uid === call.member?.uid
}

/** What a comment is to stand below. */
function workOf(call: Call, type: unknown, aid: unknown): Pick<Comment, 'type' | 'aid'> {
  if (type === 'video')
    return { type: 'mvideo', aid: videoOf(call, aid).id }
  if (type !== 'album')
    throw new Refusal('参数错误')
  const { id, status } = momentOf(call, aid)
  if (status <= 0)
    throw new Refusal('该动态暂时不能评论')
  return { type, aid: id }
}

export const routes: Routes = {
  comment(call): VideoComments {
    const { data, member, params } = call
    const work = workOf(call, params.type, params.aid)
    const page = paged(call, commentsBelow(data, member, work), 15)
    return { comments: page.list.map(comment => commentRecord(data, member, comment)), total: data.count(comments, { ...work, cid: 0, status: 1 }) }
  },

  'comment/post'(call) {
    const { uid } = signedIn(call)
    const { data, params } = call
    const draft = isFields(params.data) ? params.data : {}
    const content = text(draft.content)
    if (!content || content.length > LONGEST)
      throw new Refusal(content ? `评论不能超过${LONGEST}个字` : '先说点什么吧~')
    const work = workOf(call, draft.type, draft.aid)
    const cid = whole(draft.cid)
    if (cid && !data.find(comments, { id: cid, ...work, cid: 0, status: 1 }))
      throw new Refusal('该评论不存在或已删除')
    const { id } = data.add(comments, { ...work, cid, uid, content, addtime: now() })
    checkText(data, { source: 'comment', aid: id, uid, input: content })
    return success('评论成功')
  },

  'comment/praise'(call) {
    const { uid } = signedIn(call)
    const comment = commentOf(call)
    seen(call, comment)
    const { id } = comment
    const stands = togglePraise(call.data, 'comment', id, uid)
    const count = countText(call.data.count(praises, { type: 'comment', aid: id }))
    return success('', { data: { action: stands ? 'praise' : 'cancel', text: count } })
  },

  'comment/delete'(call) {
    signedIn(call)
    const comment = commentOf(call)
    if (!mayRemove(call, comment))
      throw new Refusal('您无权作此操作')
    return success('删除成功', { data: { dels: removeComment(call.data, comment).length } })
  },
}
