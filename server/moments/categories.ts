import { eq } from 'drizzle-orm'
import type { MomentCategory } from '../../src/components/moments/moment/moment.dto'
import type { Data } from '../base/database'
import { momentCategories } from '../data/moments'

export const MAX_NAME_LENGTH = 10
export const MAX_CATEGORIES = 30

export function categoriesOf(data: Data, uid: number): MomentCategory[] {
  const { id, name, place } = momentCategories
  return data.db.select({ id, name }).from(momentCategories).where(eq(momentCategories.uid, uid)).orderBy(place, id).all()
}
