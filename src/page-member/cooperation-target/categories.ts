/** A category with those below it, which some servers list by id. */
export interface Category {
  id: number
  name: string
  children?: { id: number, name: string }[] | Record<string, { id: number, name: string }>
}

/*
 * What is chosen is a list of codes: "3" for all of category 3, "3_12" for its child 12 alone. Codes of several
 * categories may stand in one list.
 */

export const childrenOf = (parent?: Category) => Object.values(parent?.children ?? {})

const isOf = (parent: number) => (code: string) => code === String(parent) || code.startsWith(`${parent}_`)

export const without = (codes: string[], parent: number) => codes.filter(code => !isOf(parent)(code))

/** All of a category, instead of single children. */
export const withWhole = (codes: string[], parent: number) => [...without(codes, parent), String(parent)]

export const isWhole = (codes: string[], parent: number) => codes.includes(String(parent)) && !codes.some(code => code.startsWith(`${parent}_`))

export function toggled<Value>(list: Value[], value: Value): Value[] {
  return list.includes(value) ? list.filter(other => other !== value) : [...list, value]
}

export const withChild = (codes: string[], parent: number, child: number) => toggled(codes.filter(code => code !== String(parent)), `${parent}_${child}`)

/** The category that is open at first: that of the first code. */
export function firstParent(codes: string[], tree: Category[]): number {
  const [parent, child] = (codes[0] ?? '').split('_').map(id => Number.parseInt(id, 10))
  const found = child === undefined
    ? tree.find(({ id }) => id === parent)
    : tree.find(category => childrenOf(category).some(({ id }) => id === child))
  return found?.id ?? 0
}
