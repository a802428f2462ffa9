import type { SelectorGroup, SelectorNode } from './types'

const listOf = <Node>(nodes: Node[] | Record<string, Node> | undefined): Node[] => Object.values(nodes ?? {})

export const getChildren = ({ children }: SelectorGroup) => listOf(children)

/** True for groups whose sub-groups have tags, which then show below the sub-group's name. */
export const isThreeLevel = (group: SelectorGroup) => Boolean(getChildren(group)[0]?.tags?.length)

export const getFlatOptions = (group: SelectorGroup): SelectorNode[] => group.tags?.length ? group.tags : getChildren(group)

/** The number of selected ids in a group. */
export function calcSelectedCount(group: SelectorGroup, ids: number[]): number {
  const choices = [...group.tags ?? [], ...getChildren(group).flatMap(child => [child, ...child.tags ?? []])]
  return choices.filter(({ id }) => ids.includes(Number(id))).length
}

/** The selected nodes in the order of the tree, without duplicates. */
export function findSelectedItems(list: SelectorGroup[], ids: number[]): { id: number | string, name: string }[] {
  const all = (nodes: SelectorGroup[]): SelectorNode[] => nodes.flatMap(node => [node, ...node.tags ?? [], ...all(getChildren(node))])
  const nodes = all(list)
  const isFirst = ({ id }: SelectorNode, index: number) => nodes.findIndex(node => Number(node.id) === Number(id)) === index
  return nodes.filter((node, index) => ids.includes(Number(node.id)) && isFirst(node, index)).map(({ id = 0, name }) => ({ id, name }))
}
