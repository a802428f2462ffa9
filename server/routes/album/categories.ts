/*
 * Lists a member's album categories and lets signed-in members save and sort their own. Both
 * writes use the uid from signedIn, whereas the list takes one from the request.
 */
import { arrangeCategories, categoriesOf, saveCategory } from '../../moments/categories'
import type { Routes } from '../../routing'
import { isRecord, Refusal, signedIn, text, whole } from '../../routing'

export const routes: Routes = {
  'album/categorieslist'(call) {
    // Falls back to the viewer, and for a visitor to 0.
    const uid = whole(call.params.uid) || call.member?.uid || 0
    return { status: 'success', data: categoriesOf(call.data, uid) }
  },

  'album/savecategories'(call) {
    saveCategory(call.data, signedIn(call).uid, whole(call.params.id), text(call.params.name))
    return { status: 'success' }
  },

  'album/savecategoriessort'(call) {
    const { uid } = signedIn(call)
    const { categories } = call.params
    if (!Array.isArray(categories))
      throw new Refusal('参数错误')
    // A malformed entry becomes 0 instead of vanishing, so the others keep their positions.
    arrangeCategories(call.data, uid, categories.map(category => isRecord(category) ? whole(category.id) : 0))
    return { status: 'success' }
  },
}
