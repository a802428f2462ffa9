import { and, eq, notInArray } from 'drizzle-orm'
import type { MomentCategory } from '../../src/components/moments/moment/moment.dto'
import type { Data } from '../base/database'
import { momentCategories, moments } from '../data/moments'
import { Refusal } from '../routing'

const MAX_NAME_LENGTH = 10
const MAX_CATEGORIES = 30

export function categoriesOf(data: Data, uid: number): MomentCategory[] {
  const { id, name, place } = momentCategories
  return data.db.select({ id, name }).from(momentCategories).where(eq(momentCategories.uid, uid)).orderBy(place, id).all()
}

/** Renames the category with this id, or adds one at the end of the list if the id is 0. */
export function saveCategory(data: Data, uid: number, id: number, givenName: string) {
  const name = givenName.slice(0, MAX_NAME_LENGTH)
  if (!name || (!id && data.count(momentCategories, { uid }) >= MAX_CATEGORIES))
    throw new Refusal('添加失败')
  if (!id)
    data.add(momentCategories, { uid, name, place: MAX_CATEGORIES })
  else if (!data.change(momentCategories, { id, uid }, { name }))
    throw new Refusal('分类不存在')
}

/** Saves the order of the member's categories and deletes those that are missing from `ids`. */
export function arrangeCategories(data: Data, uid: number, ids: number[]) {
  ids.forEach((id, place) => data.change(momentCategories, { id, uid }, { place }))
  data.db.delete(momentCategories).where(and(eq(momentCategories.uid, uid), notInArray(momentCategories.id, ids))).run()
  data.db.update(moments).set({ cid: 0 }).where(and(eq(moments.uid, uid), notInArray(moments.cid, ids))).run()
}
