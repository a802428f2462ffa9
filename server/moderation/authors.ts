import type { DetectCommentRecord } from '../../src/pages/detect/index/detect.dto'
import { kinds } from '../../src/shared/chat'
import type { Data } from '../base/database'
import { escapeText, plainText } from '../chat/chatHtml'
import { nameFor, notify } from '../chat/messages'
import type { Comment } from '../data/comments'
import type { Member } from '../data/members'
import { findMember } from '../data/members'
import { moments } from '../data/moments'

const MAX_QUOTE_LENGTH = 20

/** The author of a text, with the name by which the reviewer knows them. */
export function authorOf(data: Data, me: Member, uid: number) {
  const author = findMember(data, uid)
  return { uid, nickname: author ? nameFor(data, me, author) : '', avatar: author?.avatar ?? '' }
}

/** Tells an author why their content isn't shown, if the reviewer has given a reason. */
export function notifyAuthor(data: Data, uid: number, what: string, reason: string) {
  if (reason)
    notify(data, uid, 'task_notice', { highmode: kinds.system, message: escapeText(`${what}，原因：${reason}`) })
}

/** The beginning of a text in quotes, so that its author recognizes it. */
export function excerptOf(html: string): string {
  const text = plainText(html)
  return text && `“${text.length > MAX_QUOTE_LENGTH ? `${text.slice(0, MAX_QUOTE_LENGTH)}…` : text}”`
}

/** The video or moment that a comment belongs to. */
export function commentSource(data: Data, { id, type, aid }: Comment): Pick<DetectCommentRecord, 'sourceName' | 'sourceUrl'> {
  if (type === 'mvideo')
    return { sourceName: '短视频', sourceUrl: `player/index?vid=${aid}&cid=${id}` }
  const moment = data.find(moments, { id: aid })
  return { sourceName: '动态', sourceUrl: moment ? `album/detail?aid=${aid}&cid=${id}` : '' }
}
