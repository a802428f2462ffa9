import type { Data } from '../base/database'
import { cardNodes } from '../data/cardNodes'
import { exposures } from '../data/exposures'
import { Refusal } from '../routing'

export type Node = typeof cardNodes.$inferSelect

/** The member's nodes, the one of the main account first. Its stars are those of the member's card. */
export function nodesOf(data: Data, uid: number): Node[] {
  const stars = data.find(exposures, { uid })?.stars ?? 0
  return data.rows(cardNodes, { uid }).map(node => node.main ? { ...node, stars } : node).sort((one, other) => Number(other.main) - Number(one.main))
}

/** Finds a node of the member; id 0 stands for none. */
export function ownNode(data: Data, uid: number, id: number): Node | undefined {
  const node = nodesOf(data, uid).find(one => one.id === id)
  if (id && !node)
    throw new Refusal('节点不存在')
  return node
}

export const nodeName = ({ name, main, id }: Node) => name || (main ? '主账号' : `节点${id}`)
