import { childrenOf } from '@/components/forms/CategoryCard/categories'
import type { Category } from '@/components/forms/CategoryCard/categoryCard.dto'

/** The id of the category that is open at first: the one of the first code, 0 for none. */
export function firstParent(codes: string[], tree: Category[]): number {
  const [parent, child] = (codes[0] ?? '').split('_').map(id => Number.parseInt(id, 10))
  const found = child === undefined
    ? tree.find(({ id }) => id === parent)
    : tree.find(category => childrenOf(category).some(({ id }) => id === child))
  return found?.id ?? 0
}
