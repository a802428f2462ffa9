import { nextTick, reactive, ref, type Ref } from 'vue'
import { praiseComment } from '@/components/moments/moment/actions'
import type { MomentComment, MomentReply } from '@/components/moments/moment/moment.dto'
import { displayMomentNick } from '@/components/moments/moment/names'
import { postComment } from '@/components/moments/moment/postComment'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { changeOrReload } from '@/utils/requests/changeOrReload'
import { sameAsNow } from '@/utils/sameAsNow'
import { requireSignIn } from '@/utils/signIn/requireSignIn'
import type { MomentDetail } from './momentDetail.dto'

/** Writes, likes and deletes comments of a moment. `focus` puts the cursor into the comment field. */
export function useComments(detail: Ref<MomentDetail | undefined>, load: () => Promise<void>, focus: () => void) {
  /** `cid`: id of the comment to reply to, 0 for a new comment */
  const comment = reactive({ cid: 0, content: '' })
  /** name of the member to reply to */
  const commentname = ref('')
  const { busy, runExclusive } = useBusy()
  /** the text that the field starts with */
  let initialText = ''

  function begin(cid: number, name: string, text: string) {
    if (!requireSignIn('需要先登录才能发表评论') || !detail.value?.commentable)
      return
    // A tap on the same mark or comment goes on with what the member has written.
    if (comment.cid !== cid || commentname.value !== name || comment.content === initialText) {
      Object.assign(comment, { cid, content: text })
      commentname.value = name
      initialText = text
    }
    void nextTick(focus)
  }

  const start = () => begin(0, '', '')
  const answer = ({ id, nickname, uid }: MomentComment) => begin(id, displayMomentNick(nickname, uid), '')

  /** Replies are listed on one level, so the text itself names the member it replies to. */
  function answerReply({ id }: MomentComment, { nickname, uid }: MomentReply) {
    const name = displayMomentNick(nickname, uid)
    begin(id, name, `回复 ${name}：`)
  }

  /** Cancels the reply, unless the member has written something. */
  function leave() {
    if (comment.content === initialText)
      clear()
  }

  function clear() {
    Object.assign(comment, { cid: 0, content: '' })
    commentname.value = ''
    initialText = ''
  }

  async function loadComments(aid: number) {
    const stored = await core.get<MomentDetail>('album/detail', { aid }, { quiet: true })
    return core.isServerReply(stored) ? undefined : stored.comments
  }

  const post = () => runExclusive(async () => {
    if (!requireSignIn('需要先登录才能发表评论') || !detail.value?.commentable)
      return
    if (!comment.content.trim()) {
      core.toast('先说点什么吧~')
      return
    }
    const { album, comments } = detail.value
    const isUntouched = sameAsNow(() => [comment.cid, comment.content])
    const reply = await postComment({ aid: album.id, ...comment, type: 'album' }, comments, () => loadComments(album.id))
    if (reply.type === 'success' && isUntouched())
      clear()
    await reportAndReload(reply)
  })

  async function remove({ id }: MomentReply) {
    if (!id) {
      core.toast('参数错误')
      return
    }
    if (!await core.confirm('删除后该评论下的所有点赞和回复将被清理且不可恢复，是否确定要删除？', '删除评论'))
      return
    await reportAndReload(await changeOrReload(core.get<ServerReply>('comment/delete', { cid: id }), load))
  }

  async function reportAndReload({ type, message, redirect }: ServerReply) {
    const isDone = type === 'success'
    core.toast(String(message ?? ''), isDone ? undefined : redirect, type)
    if (isDone)
      await load()
  }

  async function praise(comment: MomentComment) {
    const changes = await praiseComment(comment, async () => detail.value && loadComments(detail.value.album.id))
    if (!changes || !detail.value)
      return
    const comments = detail.value.comments.map(row => row.id === comment.id ? { ...row, ...changes } : row)
    detail.value = { ...detail.value, comments }
  }

  return { comment, commentname, busy, start, answer, answerReply, leave, post, remove, praise }
}
