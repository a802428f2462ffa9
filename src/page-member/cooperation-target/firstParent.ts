import { childrenOf } from '@/components/forms/CategoryCard/categories'
import type { Category } from '@/components/forms/CategoryCard/categoryCard.dto'

/** The category that is open at first: that of the first code. */
export function firstParent(codes: string[], tree: Category[]): number {
  const [parent, child] = (codes[0] ?? '').split('_').map(id => Number.parseInt(id, 10))
  const found = child === undefined
    ? tree.find(({ id }) => id === parent)
    : tree.find(category => childrenOf(category).some(({ id }) => id === child))
  return found?.id ?? 0
}
