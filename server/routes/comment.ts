import type { Comment } from '../data/comments'
import type { Call, Routes } from '../routing'
import { comments, removeComment } from '../data/comments'
import { countText, praises, togglePraise } from '../data/praises'
import { mayManage, momentOf } from '../moments'
import { isFields, Refusal, signedIn, success, text, whole } from '../routing'

const LONGEST = 300

function commentOf({ data, params }: Call): Comment {
  const comment = data.find(comments, { id: whole(params.cid) })
  if (!comment)
    throw new Refusal('该评论不存在或已删除')
  return comment
}

/** Whoever may not see a moment finds no way to its comments either. */
const mayRemove = (call: Call, { uid, type, aid }: Comment) =>
  uid === call.member?.uid || (type === 'album' && mayManage(momentOf(call, aid), call.member))

export const commentRoutes: Routes = {
  'comment/post'(call) {
    const { uid } = signedIn(call)
    const { data, params } = call
    const draft = isFields(params.data) ? params.data : {}
    const content = text(draft.content)
    if (draft.type !== 'album')
      throw new Refusal('该功能暂未开放')
    if (!content || content.length > LONGEST)
      throw new Refusal(content ? `评论不能超过${LONGEST}个字` : '先说点什么吧~')
    const { id: aid, status } = momentOf(call, draft.aid)
    if (status <= 0)
      throw new Refusal('该动态暂时不能评论')
    const cid = whole(draft.cid)
    if (cid && !data.find(comments, { id: cid, type: 'album', aid, cid: 0 }))
      throw new Refusal('该评论不存在或已删除')
    data.add(comments, { type: 'album', aid, cid, uid, content, addtime: Math.floor(Date.now() / 1000) })
    return success('评论成功')
  },

  'comment/praise'(call) {
    const { uid } = signedIn(call)
    const { id, type, aid } = commentOf(call)
    if (type === 'album')
      momentOf(call, aid)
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
