import { core } from '@/core'
import { postOnce } from '@/utils/requests/postOnce'
import type { MomentComment, MomentReply } from './moment.dto'

interface CommentDraft {
  type: 'album' | 'video'
  /** id of the moment or the video */
  aid: number
  /** id of the comment that this one replies to; 0 for none */
  cid: number
  content: string
}

const ownOf = (comments: MomentComment[]): MomentReply[] =>
  comments.flatMap(comment => [comment, ...comment.comments]).filter(({ uid }) => uid === core.userinfo.uid)

/** Posts a comment once, even if the reply gets lost. `shown` are the comments on the page, `list` loads them again. */
export function postComment(data: CommentDraft, shown: MomentComment[], list: () => Promise<MomentComment[]>) {
  return postOnce('comment/post', { data }, {
    shown: ownOf(shown),
    list: async () => ownOf(await list()),
    answer: () => ({ type: 'success', message: '评论成功' }),
    place: `${data.type}${data.aid}`,
  })
}
