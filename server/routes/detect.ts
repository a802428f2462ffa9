/*
 * Gives reviewers four lists of content, namely flagged texts, nearby profiles, moments and
 * comments, and carries out their decisions. Each route pairs a query and a row converter with a
 * table of decisions, and reviewList turns the pair into one handler. pageOf runs the query for
 * one page and converts just those rows.
 */
import { desc, eq, getTableColumns, ne } from 'drizzle-orm'
import type { DetectCommentRecord, DetectPage, DetectRows } from '../../src/pages/detect/index/detect.dto'
import { timeText } from '../base/dates'
import { escapeText } from '../chat/chatHtml'
import type { Comment } from '../data/comments'
import { comments } from '../data/comments'
import { flaggedTexts } from '../data/moderation'
import { moments } from '../data/moments'
import { nearbyProfiles, nearbyReviews } from '../data/nearby'
import { authorOf, commentSource } from '../moderation/authors'
import { type Decisions, textDecisions, profileDecisions, momentDecisions, commentDecisions } from '../moderation/decisions'
import { textRecord } from '../moderation/flaggedTexts'
import { profileRecord } from '../moderation/profiles'
import { checkReviewer, momentRecord } from '../moments/moments'
import { paged } from '../paging'
import type { Call, Handler, Routes } from '../routing'
import { Refusal, signedIn, success, text, whole } from '../routing'

const PAGE_SIZE = 15

/** A list for reviewers: GET returns a page, POST decides on one row. */
function reviewList<Row>(list: (call: Call) => DetectPage<Row>, decisions: Decisions): Handler {
  return (call) => {
    if (call.method === 'GET') {
      // The check must come before the list is built, because the row converters below rely on a
      // signed-in member.
      checkReviewer(call, { redirect: '' })
      return list(call)
    }
    checkReviewer(call)
    // Searching the entries matches only operations that the table itself defines. Indexing it
    // with the request's text would also find inherited members such as 'constructor'.
    const decide = Object.entries(decisions).find(([op]) => op === text(call.params.op))?.[1]
    if (!decide)
      throw new Refusal('参数错误')
    return success(decide(call, whole(call.params.id)))
  }
}

function pageOf<Row, Shown>(call: Call, query: Parameters<typeof paged<Row>>[1], show: (row: Row) => Shown): DetectPage<Shown> {
  const { list, page } = paged(call, query, PAGE_SIZE)
  return { list: list.map(show), page }
}

/**
 * Relies on reviewList having checked the reviewer, hence the assertion on member. The content is
 * escaped here because the comment is stored as the author wrote it.
 */
function commentForReview({ data, member }: Call, comment: Comment): DetectCommentRecord {
  const { id, uid, status, content, addtime } = comment
  return { id, ...authorOf(data, member!, uid), ...commentSource(data, comment), status, datetime: timeText(addtime), content: escapeText(content) }
}

export const routes: Routes = {
  'detect/text': reviewList<DetectRows['text']>((call) => {
    // $dynamic lets paged add its own clauses to a query that has already been built.
    const texts = call.data.db.select().from(flaggedTexts).orderBy(desc(flaggedTexts.id)).$dynamic()
    return { title: '内容审核', ...pageOf(call, texts, row => textRecord(call.data, signedIn(call), row)) }
  }, textDecisions),

  'detect/nears': reviewList<DetectRows['nears']>((call) => {
    // The inner join leaves out reviews whose profile no longer exists, and rows with status -2
    // are not listed. Selecting two groups of columns gives each row a `review` and a `profile`
    // object.
    const saved = call.data.db.select({ review: getTableColumns(nearbyReviews), profile: getTableColumns(nearbyProfiles) }).from(nearbyReviews)
      .innerJoin(nearbyProfiles, eq(nearbyProfiles.uid, nearbyReviews.uid)).where(ne(nearbyReviews.status, -2)).orderBy(desc(nearbyReviews.id)).$dynamic()
    return pageOf(call, saved, row => profileRecord(call.data, row))
  }, profileDecisions),

  'detect/moment': reviewList<DetectRows['moment']>(call =>
    pageOf(call, call.data.db.select().from(moments).orderBy(desc(moments.id)).$dynamic(), row => momentRecord(call.data, call.member, row)), momentDecisions),

  'detect/comment': reviewList<DetectRows['comment']>(call =>
    pageOf(call, call.data.db.select().from(comments).orderBy(desc(comments.id)).$dynamic(), row => commentForReview(call, row)), commentDecisions),
}
