import { core } from '@/core'
import { postOnce } from '@/utils/requests/postOnce'
import type { MomentComment, MomentReply } from './moment.dto'

interface CommentDraft {
  type: 'album' | 'video'
  /** the moment or the video */
  aid: number
  /** the comment that is answered, 0 for none */
  cid: number
  content: string
}

const ownOf = (comments: MomentComment[]): MomentReply[] =>
  comments.flatMap(comment => [comment, ...comment.comments]).filter(({ uid }) => uid === core.userinfo.uid)

/** `shown` are the comments that stand there, `list` reads them anew. */
export function postComment(data: CommentDraft, shown: MomentComment[], list: () => Promise<MomentComment[]>) {
  return postOnce('comment/post', { data }, {
    shown: ownOf(shown),
    list: async () => ownOf(await list()),
    answer: () => ({ type: 'success', message: '评论成功' }),
    place: `${data.type}${data.aid}`,
  })
}
