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

type Comments = MomentComment[] | undefined

/**
 * Posts a comment once, even if the reply gets lost. `shown` are the comments on the page, unless they haven't loaded.
 * `list` loads the comment that is replied to, or those after an id.
 */
export function postComment(data: CommentDraft, shown: Comments, list: (after?: number) => Promise<Comments>) {
  const { type, aid, cid } = data
  /** The comments among which the new one will stand. */
  const beside = (comments: Comments): MomentReply[] | undefined => cid ? comments?.find(({ id }) => id === cid)?.comments : comments
  return postOnce('comment/post', { data }, {
    shown: beside(shown),
    list: async after => beside(await list(after)),
    isOwn: ({ uid }) => uid === core.userinfo.uid,
    answer: () => ({ type: 'success', message: '评论成功' }),
    place: `${type}${aid}/${cid}`,
  })
}
