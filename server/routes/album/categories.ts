import type { MomentCategory } from '../../../src/components/moments/moment/moment.dto'
import type { Data } from '../../base/database'
import type { Routes } from '../../routing'
import { and, eq, notInArray } from 'drizzle-orm'
import { momentCategories, moments } from '../../data/moments'
import { isFields, Refusal, signedIn, text, whole } from '../../routing'

const LONGEST_NAME = 10
const MOST = 30

function categoriesOf(data: Data, uid: number): MomentCategory[] {
  const { id, name, place } = momentCategories
  return data.db.select({ id, name }).from(momentCategories).where(eq(momentCategories.uid, uid)).orderBy(place, id).all()
}

export const routes: Routes = {
  'album/categorieslist'(call) {
    const uid = whole(call.params.uid) || call.member?.uid || 0
    return { status: 'success', data: categoriesOf(call.data, uid) }
  },

  /** Adds one, or gives the one named another name. */
  'album/savecategories'(call) {
    const { uid } = signedIn(call)
    const { data, params } = call
    const id = whole(params.id)
    const name = text(params.name).slice(0, LONGEST_NAME)
    if (!name || (!id && data.count(momentCategories, { uid }) >= MOST))
      throw new Refusal('添加失败')
    if (!id)
      data.add(momentCategories, { uid, name, place: MOST })
    else if (!data.change(momentCategories, { id, uid }, { name }))
      throw new Refusal('分类不存在')
    return { status: 'success' }
  },

  /** The whole list in its new order; what it lacks is deleted. */
  'album/savecategoriessort'(call) {
    const { uid } = signedIn(call)
    const { data, params } = call
    if (!Array.isArray(params.categories))
      throw new Refusal('参数错误')
    const ids = params.categories.map(category => isFields(category) ? whole(category.id) : 0)
    ids.forEach((id, place) => data.change(momentCategories, { id, uid }, { place }))
    data.db.delete(momentCategories).where(and(eq(momentCategories.uid, uid), notInArray(momentCategories.id, ids))).run()
    data.db.update(moments).set({ cid: 0 }).where(and(eq(moments.uid, uid), notInArray(moments.cid, ids))).run()
    return { status: 'success' }
  },
}
