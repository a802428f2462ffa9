import { core } from '@/core'
import { isRecord } from '@/shared/values'
import { request } from '@/platform/http'

export interface Region {
  province: string
  city: string
  dist: string
}

export interface RegionNode {
  name: string
  children?: RegionNode[]
}

/** Positions of a province, of its city and of that city's district. */
export type Positions = [province: number, city: number, dist: number]

const key = '_zud_velmora_address_'

const siteFile = async () => (await request({ url: core.static('address.json') })).data

/** The site's provinces with their cities and districts, downloaded once and then kept. */
export async function loadRegions(download: () => Promise<unknown> = siteFile): Promise<RegionNode[]> {
  const kept = listOf(await core.cacheread(key))
  if (kept)
    return kept
  const data = await download()
  const list = listOf(data)
  if (!list)
    throw new Error('The region list is no list')
  void core.cacheset(key, data)
  return list
}

function listOf(value: unknown): RegionNode[] | undefined {
  const list = nodesIn(core.isJsonString(value) ? JSON.parse(value as string) : value)
  return list.length ? list : undefined
}

/** Some sites list each level by keys. */
function nodesIn(level: unknown): RegionNode[] {
  const nodes = Object.values(isRecord(level) || Array.isArray(level) ? level : []) as RegionNode[]
  return nodes.filter(node => node?.name).map(({ name, children }) => ({ name, children: nodesIn(children) }))
}

/**
 * Where a region stands in the list; -1 for a level that it doesn't name or that isn't there. A city or a
 * district without what it belongs to is searched everywhere, and the last one of that name counts.
 */
export function locate(regions: RegionNode[], { province, city, dist }: Region): Positions {
  let found: Positions = [province ? regions.findLastIndex(({ name }) => name === province) : -1, -1, -1]
  const provinces = province ? [found[0]] : regions.keys()
  for (const p of provinces) {
    for (const [c, node] of (regions[p]?.children ?? []).entries()) {
      if (city ? node.name !== city : !dist)
        continue
      const d = dist ? (node.children ?? []).findLastIndex(({ name }) => name === dist) : -1
      if (city || d >= 0)
        found = [p, c, d]
    }
  }
  return found
}
