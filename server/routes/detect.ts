import type { DetectCommentRecord, DetectPage, DetectRows } from '../../src/pages/detect/index/detect.dto'
import type { Comment } from '../data/comments'
import type { Call, Handler, Routes } from '../routing'
import { desc, eq, getTableColumns, ne } from 'drizzle-orm'
import { timeText } from '../base/dates'
import { escapeText } from '../chat/chatHtml'
import { comments } from '../data/comments'
import { flaggedTexts } from '../data/moderation'
import { moments } from '../data/moments'
import { nearbyProfiles, nearbyReviews } from '../data/nearby'
import { authorOf, commentSource, excerptOf, notifyAuthor } from '../moderation/authors'
import { profileRecord } from '../moderation/profiles'
import { showVersion, textRecord } from '../moderation/flaggedTexts'
import { checkReviewer, momentRecord } from '../moments/moments'
import { paged } from '../paging'
import { Refusal, signedIn, success, text, whole } from '../routing'
import { removeComment } from '../moments/deletion'

const PAGE = 15

/** What a reviewer may do with a row, by the names that the app has for it. */
type Decisions = Record<string, (call: Call, id: number) => string>

/** A list that only reviewers read, and decide about. */
function desk<Row>(list: (call: Call) => DetectPage<Row>, decisions: Decisions): Handler {
  return (call) => {
    if (call.method === 'GET') {
      checkReviewer(call, { redirect: '' })
      return list(call)
    }
    checkReviewer(call)
    const decide = Object.entries(decisions).find(([op]) => op === text(call.params.op))?.[1]
    if (!decide)
      throw new Refusal('参数错误')
    return success(decide(call, whole(call.params.id)))
  }
}

function pageOf<Row, Shown>(call: Call, query: Parameters<typeof paged<Row>>[1], show: (row: Row) => Shown): DetectPage<Shown> {
  const { list, page } = paged(call, query, PAGE)
  return { list: list.map(show), page }
}

/** Somebody else was faster, or the row has changed since it was read. */
const outdated = () => new Refusal('内容已更新，请刷新后再操作')

function settleText({ data, params }: Call, id: number, form: 'input' | 'filtered') {
  const found = data.find(flaggedTexts, { id, status: 0 })
  if (!found)
    throw outdated()
  data.change(flaggedTexts, { id }, { status: 1 })
  showVersion(data, found, form)
  if (form === 'filtered')
    notifyAuthor(data, found.uid, `您发布的内容${excerptOf(found.input)}违规，已被处理`, text(params.reason))
}

const ofTexts: Decisions = {
  confirm(call, id) {
    settleText(call, id, 'filtered')
    return '已处理违规内容'
  },
  except(call, id) {
    settleText(call, id, 'input')
    return '已恢复原内容'
  },
  remove({ data }, id) {
    data.remove(flaggedTexts, { id })
    return '删除成功'
  },
}

function settleProfile({ data }: Call, id: number, changes: Partial<typeof nearbyReviews.$inferSelect>) {
  if (!data.change(nearbyReviews, { id }, changes))
    throw outdated()
}

const ofProfiles: Decisions = {
  agree(call, id) {
    settleProfile(call, id, { status: 1, isHidden: false })
    return '审核通过'
  },
  refuse(call, id) {
    settleProfile(call, id, { status: -1, isHidden: true })
    notifyAuthor(call.data, call.data.find(nearbyReviews, { id })!.uid, '您在附近的人的资料已下架', text(call.params.reason))
    return '已下架'
  },
  remove(call, id) {
    settleProfile(call, id, { status: -2, isHidden: false })
    return '已移出'
  },
}

const ofMoments: Decisions = {
  refuse({ data, params }, id) {
    const moment = data.find(moments, { id, status: 0 })
    if (!moment)
      throw outdated()
    data.change(moments, { id }, { status: -1 })
    notifyAuthor(data, moment.uid, `您的动态${excerptOf(moment.content)}未通过审核`, text(params.reason))
    return '已驳回'
  },
}

/** Moves a comment on from one of the states in which that makes sense. */
function settleComment({ data }: Call, id: number, from: number[], status: number): Comment {
  const comment = data.find(comments, { id })
  if (!comment || !from.includes(comment.status))
    throw outdated()
  data.change(comments, { id }, { status })
  return comment
}

const ofComments: Decisions = {
  passed(call, id) {
    settleComment(call, id, [0, -1], 1)
    return '审核通过'
  },
  offshelf(call, id) {
    settleComment(call, id, [1], 0)
    return '已下架'
  },
  refuse(call, id) {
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

function commentRecord({ data, member }: Call, comment: Comment): DetectCommentRecord {
  const { id, uid, status, content, addtime } = comment
  return { id, ...authorOf(data, member!, uid), ...commentSource(data, comment), status, datetime: timeText(addtime), content: escapeText(content) }
}

export const routes: Routes = {
  'detect/text': desk<DetectRows['text']>((call) => {
    const texts = call.data.db.select().from(flaggedTexts).orderBy(desc(flaggedTexts.id)).$dynamic()
    return { title: '内容审核', ...pageOf(call, texts, row => textRecord(call.data, signedIn(call), row)) }
  }, ofTexts),

  'detect/nears': desk<DetectRows['nears']>((call) => {
    const saved = call.data.db.select({ review: getTableColumns(nearbyReviews), profile: getTableColumns(nearbyProfiles) }).from(nearbyReviews)
      .innerJoin(nearbyProfiles, eq(nearbyProfiles.uid, nearbyReviews.uid)).where(ne(nearbyReviews.status, -2)).orderBy(desc(nearbyReviews.id)).$dynamic()
    return pageOf(call, saved, row => profileRecord(call.data, row))
  }, ofProfiles),

  'detect/moment': desk<DetectRows['moment']>(call =>
    pageOf(call, call.data.db.select().from(moments).orderBy(desc(moments.id)).$dynamic(), row => momentRecord(call.data, call.member, row)), ofMoments),

  'detect/comment': desk<DetectRows['comment']>(call =>
    pageOf(call, call.data.db.select().from(comments).orderBy(desc(comments.id)).$dynamic(), row => commentRecord(call, row)), ofComments),
}
