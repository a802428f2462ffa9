import { and, eq, notInArray } from 'drizzle-orm'
import { momentCategories, moments } from '../../data/moments'
import { MAX_NAME_LENGTH, MAX_CATEGORIES, categoriesOf } from '../../moments/categories'
import type { Routes } from '../../routing'
import { isRecord, Refusal, signedIn, text, whole } from '../../routing'

export const routes: Routes = {
  'album/categorieslist'(call) {
    const uid = whole(call.params.uid) || call.member?.uid || 0
    return { status: 'success', data: categoriesOf(call.data, uid) }
  },

  /** Adds a category, or renames the one with the given number. */
  'album/savecategories'(call) {
    const { uid } = signedIn(call)
    const { data, params } = call
    const id = whole(params.id)
    const name = text(params.name).slice(0, MAX_NAME_LENGTH)
    if (!name || (!id && data.count(momentCategories, { uid }) >= MAX_CATEGORIES))
      throw new Refusal('添加失败')
    if (!id)
      data.add(momentCategories, { uid, name, place: MAX_CATEGORIES })
    else if (!data.change(momentCategories, { id, uid }, { name }))
      throw new Refusal('分类不存在')
    return { status: 'success' }
  },

  /** Takes the whole list in its new order and deletes the categories that are missing from it. */
  'album/savecategoriessort'(call) {
    const { uid } = signedIn(call)
    const { data, params } = call
    if (!Array.isArray(params.categories))
      throw new Refusal('参数错误')
    const ids = params.categories.map(category => isRecord(category) ? whole(category.id) : 0)
    ids.forEach((id, place) => data.change(momentCategories, { id, uid }, { place }))
    data.db.delete(momentCategories).where(and(eq(momentCategories.uid, uid), notInArray(momentCategories.id, ids))).run()
    data.db.update(moments).set({ cid: 0 }).where(and(eq(moments.uid, uid), notInArray(moments.cid, ids))).run()
    return { status: 'success' }
  },
}
