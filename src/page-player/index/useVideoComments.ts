import { computed, nextTick, reactive, watch } from 'vue'
import { praiseComment } from '@/components/moments/moment/actions'
import type { MomentComment } from '@/components/moments/moment/moment.dto'
import { postComment } from '@/components/moments/moment/postComment'
import { useBusy } from '@/composables/useBusy'
import { usePagedList, type PagedRows } from '@/composables/usePagedList'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { siteText } from '@/core/siteTexts'
import { changeOrReload } from '@/utils/requests/changeOrReload'
import type { VideoComments } from '../player.dto'
import { loadCommentsBackTo } from './storedComments'
import type { Player } from './usePlayer'

const placeholder = '发表评论:'

/** The comments on the current video. `focus` focuses the text field. */
export function useVideoComments({ state, current, change, vid, cid }: Player, focus: () => void) {
  const draft = reactive({ commentId: 0, commentcontent: '', text: placeholder })
  const { busy, runExclusive } = useBusy()
  /** id of the video whose comments the list holds */
  let loaded = 0
  /** The comment to highlight, which belongs to the requested video only. */
  const curId = computed(() => current.value?.id === vid.value ? cid.value : 0)

  const list: PagedRows<MomentComment> = usePagedList<MomentComment>({
    key: ({ id }) => id,
    async fetch(page) {
      const reply = await core.get<VideoComments | ServerReply>('comment', { page, type: 'video', aid: current.value?.id })
      if (core.isServerReply(reply)) {
        core.report(reply)
        return
      }
      const { comments, total } = reply as VideoComments
      return { rows: comments, total }
    },
  })

  watch(() => current.value?.id, () => {
    loaded = 0
    reset()
  })

  /** The typed text, without the name that a reply to a member starts with. */
  const typed = () => draft.commentcontent.slice(draft.commentcontent.startsWith(draft.text) ? draft.text.length : 0)

  /** Turns a draft reply into a new comment, and keeps the typed text. */
  function reset() {
    draft.commentcontent = typed()
    Object.assign(draft, { commentId: 0, text: placeholder })
  }

  function open() {
    const id = current.value?.id ?? 0
    if (loaded === id)
      return
    loaded = id
    void list.reset()
  }

  /** Starts a reply to a comment, or to the member `name` who replied there. Without a comment, starts a new one. */
  function doReply(comment?: MomentComment, name = '') {
    reset()
    if (comment) {
      draft.commentId = comment.id
      draft.text = `回复 ${name || comment.nickname}：`
      if (name)
        draft.commentcontent = draft.text + draft.commentcontent
    }
    void nextTick(focus)
  }

  function count(id: number, step: number) {
    const video = state.value.list.find(video => video.id === id)
    if (video)
      change(id, { comments: Math.max(0, video.comments + step) })
  }

  const doComment = () => runExclusive(async () => {
    const aid = current.value?.id
    if (!aid)
      return
    const { commentcontent: content, commentId: cid, text } = draft
    const sent = typed()
    const shown = list.finished.value || list.rows.value.length ? list.rows.value : undefined
    const { type, message } = await postComment({ content, aid, cid, type: 'video' }, shown, after => loadCommentsBackTo(aid, cid, after))
    if (type !== 'success') {
      core.toast(String(message ?? ''))
      return
    }
    // The member may have turned to another comment meanwhile, which keeps the text, or written a new one.
    if (typed() === sent)
      draft.commentcontent = draft.commentcontent.slice(0, draft.commentcontent.length - sent.length)
    if (!typed() && draft.commentId === cid && draft.text === text)
      reset()
    core.toast(String(message ?? ''), undefined, 'success')
    count(aid, 1)
    if (current.value?.id === aid)
      await list.refresh()
  })

  /** Deletes a comment with its replies, or only the reply with the id `answer`. */
  async function removeComment(comment: MomentComment, answer?: number) {
    const aid = current.value?.id ?? 0
    if (!await core.confirm(siteText('text_delete_confirm'), siteText('text_confirm_title')))
      return
    const reply = await changeOrReload(core.get<ServerReply & { data?: { dels: number } }>('comment/delete', { cid: answer ?? comment.id }), list.reload)
    if (reply.type !== 'success') {
      core.report(reply)
      return
    }
    count(aid, -(reply.data?.dels ?? 1))
    const row = list.rows.value.find(({ id }) => id === comment.id)
    if (answer === undefined) {
      list.remove(comment.id)
      // The draft was a reply to the deleted comment.
      if (draft.commentId === comment.id)
        reset()
    }
    else if (row)
      list.update({ ...row, comments: row.comments.filter(({ id }) => id !== answer) })
  }

  async function praise(comment: MomentComment) {
    const aid = current.value?.id ?? 0
    const changes = await praiseComment(comment, () => loadCommentsBackTo(aid, comment.id))
    const row = list.rows.value.find(({ id }) => id === comment.id)
    if (changes && row)
      list.update({ ...row, ...changes })
  }

  return { draft, busy, list, curId, open, doReply, doComment, removeComment, praise }
}
