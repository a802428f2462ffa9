/*
 * Serves the categories, article lists and single articles of the learning centre. Categories are
 * filtered from a list in memory, while articles come from the database, where opening one also
 * raises its view count.
 */
import { desc, eq, inArray, sql } from 'drizzle-orm'
import type { StudyArticle, StudyContentPage } from '../../src/page-commission/study/study.dto'
import { dayText } from '../base/dates'
import { articles, articleCategories } from '../data/articles'
import { paged } from '../paging'
import type { Routes } from '../routing'
import { Refusal, success, whole } from '../routing'

/** The learning centre. */
export const routes: Routes = {
  'varezi/type': ({ params }) => success('', { data: { categorys: articleCategories.filter(({ pid }) => params.pid === undefined || pid === whole(params.pid)) } }),

  /** The articles of a category and its subcategories. */
  'varezi/content'(call) {
    const { data: { db }, params } = call
    const tid = whole(params.tid)
    // Goes one level down only. If category 5 lies under 1 and category 9 under 5, asking for 1
    // finds articles of 1 and 5, but not of 9.
    const within = inArray(articles.category, [tid, ...articleCategories.filter(({ pid }) => pid === tid).map(({ id }) => Number(id))])
    // The id settles the order of articles with the same time. Without it they could be repeated
    // or skipped between pages.
    const { list, page } = paged(call, db.select().from(articles).where(within).orderBy(desc(articles.addtime), desc(articles.id)))
    // `list` holds a single page, so the total is counted separately and must use the same
    // condition. `count(*)` returns a row even when nothing matches, which is why `get()` can't
    // come back empty.
    return success('', {
      data: {
        page,
        total: db.select({ count: sql<number>`count(*)` }).from(articles).where(within).get()!.count,
        list: list.map(({ id, cover, title, addtime, views }) => ({ id, cover, title, views, publishTime: dayText(addtime) })),
      } satisfies StudyContentPage,
    })
  },

  'varezi/article'({ data, params }) {
    const id = whole(params.id)
    const article = data.find(articles, { id })
    if (!article)
      throw new Refusal('文章不存在')
    // The database does the addition, so it doesn't depend on the value read earlier. The article
    // was read before this update, hence the `views + 1` in the reply: 41 becomes 42 in both
    // places.
    data.db.update(articles).set({ views: sql`${articles.views} + 1` }).where(eq(articles.id, id)).run()
    const { title, description, content, cover, author, addtime, views } = article
    return success('', { data: { title, detail: { title, description, content, cover, author, publishTime: dayText(addtime), views: views + 1 } satisfies StudyArticle } })
  },
}
