import { now } from '../base/dates'
import type { Comment } from '../data/comments'
import { comments } from '../data/comments'
import { checkText } from '../moderation/flaggedTexts'
import type { Call } from '../routing'
import { isRecord, Refusal, text, whole } from '../routing'
import { mayManage, momentOf } from './moments'
import { videoOf } from './shortVideos'

const MAX_COMMENT_LENGTH = 300

export function namedComment({ data, params }: Call): Comment {
  const comment = data.find(comments, { id: whole(params.cid) })
  if (!comment)
    throw new Refusal('该评论不存在或已删除')
  return comment
}

/** Refuses members who can't see the moment or the video that the comment belongs to. */
export const checkVisible = (call: Call, { type, aid }: Pick<Comment, 'type' | 'aid'>) => type === 'album' ? momentOf(call, aid) : videoOf(call, aid)

export function mayRemove(call: Call, comment: Comment) {
  if (comment.uid === call.member?.uid)
    return true
  return comment.type === 'album' ? mayManage(momentOf(call, comment.aid), call.member) : videoOf(call, comment.aid).uid === call.member?.uid
}

/** The moment or video that a new comment belongs to, if the member may comment on it. */
export function commentedWork(call: Call, type: unknown, aid: unknown): Pick<Comment, 'type' | 'aid'> {
  if (type === 'video')
    return { type: 'mvideo', aid: videoOf(call, aid).id }
  if (type !== 'album')
    throw new Refusal('参数错误')
  const { id, status } = momentOf(call, aid)
  if (status <= 0)
    throw new Refusal('该动态暂时不能评论')
  return { type, aid: id }
}

/** Publishes a comment, or an answer to one when `cid` names it. */
export function postComment(call: Call, uid: number) {
  const { data, params } = call
  const draft = isRecord(params.data) ? params.data : {}
  const content = text(draft.content)
  if (!content || content.length > MAX_COMMENT_LENGTH)
    throw new Refusal(content ? `评论不能超过${MAX_COMMENT_LENGTH}个字` : '先说点什么吧~')
  const work = commentedWork(call, draft.type, draft.aid)
  const cid = whole(draft.cid)
  if (cid && !data.find(comments, { id: cid, ...work, cid: 0, status: 1 }))
    throw new Refusal('该评论不存在或已删除')
  const { id } = data.add(comments, { ...work, cid, uid, content, addtime: now() })
  checkText(data, { source: 'comment', aid: id, uid, input: content })
}
