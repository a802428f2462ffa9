import type { SelectorGroup, SelectorNode } from './types'

const listOf = <Node>(nodes: Node[] | Record<string, Node> | undefined): Node[] => Object.values(nodes ?? {})

export const getChildren = ({ children }: SelectorGroup) => listOf(children)

/** Groups whose first sub-group has tags show them below its name; others have one row of choices. */
export const isThreeLevel = (group: SelectorGroup) => Boolean(getChildren(group)[0]?.tags?.length)

export const getFlatOptions = (group: SelectorGroup): SelectorNode[] => group.tags?.length ? group.tags : getChildren(group)

/** How many of the chosen ids stand in a group. */
export function calcSelectedCount(group: SelectorGroup, ids: number[]): number {
  const choices = [...group.tags ?? [], ...getChildren(group).flatMap(child => [child, ...child.tags ?? []])]
  return choices.filter(({ id }) => ids.includes(Number(id))).length
}

/** The chosen ones with their names, in the order of the tree, each once. */
export function findSelectedItems(list: SelectorGroup[], ids: number[]): { id: number | string, name: string }[] {
  const all = (nodes: SelectorGroup[]): SelectorNode[] => nodes.flatMap(node => [node, ...node.tags ?? [], ...all(getChildren(node))])
  const nodes = all(list)
  const isFirst = ({ id }: SelectorNode, index: number) => nodes.findIndex(node => Number(node.id) === Number(id)) === index
  return nodes.filter((node, index) => ids.includes(Number(node.id)) && isFirst(node, index)).map(({ id = 0, name }) => ({ id, name }))
}
