import { core } from '@/core'
import { request } from '@/platform/http'
import { isRecord } from '@/shared/values'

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

const CACHE_KEY = '_zud_velmora_address_'

const siteFile = async () => (await request({ url: core.static('address.json') })).data

/** The site's provinces with their cities and districts, downloaded once and then cached. */
export async function loadRegions(download: () => Promise<unknown> = siteFile): Promise<RegionNode[]> {
  const kept = listOf(await core.cacheread(CACHE_KEY))
  if (kept)
    return kept
  const data = await download()
  const list = listOf(data)
  if (!list)
    throw new Error('The region file holds no regions')
  void core.cacheset(CACHE_KEY, data)
  return list
}

function listOf(value: unknown): RegionNode[] | undefined {
  const list = nodesIn(core.isJsonString(value) ? JSON.parse(value as string) : value)
  return list.length ? list : undefined
}

/** Some sites send objects in place of lists. */
function nodesIn(level: unknown): RegionNode[] {
  const nodes = Object.values(isRecord(level) || Array.isArray(level) ? level : []) as RegionNode[]
  return nodes.filter(node => node?.name).map(({ name, children }) => ({ name, children: nodesIn(children) }))
}

/**
 * Finds the positions of a region in the list; -1 for a level that isn't given or doesn't exist. A city or district
 * without its parent is searched in the whole list, and the last match counts.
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
