/*
 * Carries out what a reviewer decides about flagged texts, nearby profiles, moments and comments.
 * Most decisions first check that the item is still in a state that allows them and throw the
 * outdated refusal otherwise; only then do they store the new status and, for rejections, notify
 * the author. The two remove decisions for texts and comments skip that check, so repeating them
 * still reports success.
 */
import { escapeText } from '../chat/chatHtml'
import type { Comment } from '../data/comments'
import { comments } from '../data/comments'
import { flaggedTexts } from '../data/moderation'
import { moments } from '../data/moments'
import { nearbyReviews } from '../data/nearby'
import { removeComment } from '../moments/deletion'
import type { Call } from '../routing'
import { Refusal, text } from '../routing'
import { excerptOf, notifyAuthor } from './authors'
import { showVersion } from './flaggedTexts'

/** The decisions of a reviewer, by the `op` that the app sends. Each returns the text that the reviewer sees. */
export type Decisions = Record<string, (call: Call, id: number) => string>

/** Another reviewer has decided already, or the content has changed since. */
const outdated = () => new Refusal('内容已更新，请刷新后再操作')

/**
 * Only an entry with status 0 can be settled, so a second decision on the same text is refused.
 * The author hears about it only when the filtered version wins.
 */
function settleText({ data, params }: Call, id: number, form: 'input' | 'filtered') {
  const found = data.find(flaggedTexts, { id, status: 0 })
  if (!found)
    throw outdated()
  data.change(flaggedTexts, { id }, { status: 1 })
  showVersion(data, found, form)
  if (form === 'filtered')
    notifyAuthor(data, found.uid, `您发布的内容${excerptOf(found.input)}违规，已被处理`, text(params.reason))
}

export const textDecisions: Decisions = {
  confirm(call, id) {
    settleText(call, id, 'filtered')
    return '已处理违规内容'
  },
  except(call, id) {
    settleText(call, id, 'input')
    return '已恢复原内容'
  },
  // Drops just the review entry; the published text keeps whichever version it shows.
  remove({ data }, id) {
    data.remove(flaggedTexts, { id })
    return '删除成功'
  },
}

/**
 * A change that matches no row means that this review is gone, for instance because the member has
 * saved the profile again.
 */
function settleProfile({ data }: Call, id: number, changes: Partial<typeof nearbyReviews.$inferSelect>) {
  if (!data.change(nearbyReviews, { id }, changes))
    throw outdated()
}

export const profileDecisions: Decisions = {
  agree(call, id) {
    settleProfile(call, id, { status: 1, isHidden: false })
    return '审核通过'
  },
  refuse(call, id) {
    settleProfile(call, id, { status: -1, isHidden: true })
    // The row must exist here, because settleProfile has just changed it and would have thrown
    // otherwise.
    notifyAuthor(call.data, call.data.find(nearbyReviews, { id })!.uid, '您在附近的人的资料已下架', text(call.params.reason))
    return '已下架'
  },
  remove(call, id) {
    settleProfile(call, id, { status: -2, isHidden: false })
    return '已移出'
  },
}

export const momentDecisions: Decisions = {
  refuse({ data, params }, id) {
    // Only a pending moment (status 0) can be refused; an approved one has to be set back to
    // pending first.
    const moment = data.find(moments, { id, status: 0 })
    if (!moment)
      throw outdated()
    data.change(moments, { id }, { status: -1 })
    notifyAuthor(data, moment.uid, `您的动态${excerptOf(moment.content)}未通过审核`, text(params.reason))
    return '已驳回'
  },
}

/** Changes the status of a comment, if it still is one of `from`. */
function settleComment({ data }: Call, id: number, from: number[], status: number): Comment {
  const comment = data.find(comments, { id })
  if (!comment || !from.includes(comment.status))
    throw outdated()
  data.change(comments, { id }, { status })
  return comment
}

export const commentDecisions: Decisions = {
  // Also brings back a refused comment: both 0 and -1 may become 1.
  passed(call, id) {
    settleComment(call, id, [0, -1], 1)
    return '审核通过'
  },
  offshelf(call, id) {
    settleComment(call, id, [1], 0)
    return '已下架'
  },
  refuse(call, id) {
    // A visible comment can't be refused directly. It goes from 1 to 0 by offshelf and from there
    // to -1. Its content is plain text, so it is escaped before excerptOf, which expects HTML and
    // would otherwise strip a typed tag from the quote.
    const { uid, content } = settleComment(call, id, [0], -1)
    notifyAuthor(call.data, uid, `您的评论${excerptOf(escapeText(content))}未通过审核`, text(call.params.reason))
    return '已驳回'
  },
  remove({ data }, id) {
    const comment = data.find(comments, { id })
    if (comment)
      removeComment(data, comment)
    return '删除成功'
  },
}
