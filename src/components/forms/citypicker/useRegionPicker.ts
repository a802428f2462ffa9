import { computed, ref, shallowRef } from 'vue'
import { core } from '@/core'
import { loadRegions, locate, type Positions, type Region, type RegionNode } from './regions'

export type Level = keyof Region

export interface RegionPickerOptions extends Partial<Region> {
  /** the deepest level to choose */
  fields: () => Level
  /** offers "不限" first at every level */
  useUnlimited: boolean
}

const UNLIMITED = '不限'

const levels: Level[] = ['province', 'city', 'dist']
const requests: Record<Level, string> = { province: '请选择省份', city: '请选择城市', dist: '请选择区/县' }

const named = (name = '') => name === UNLIMITED ? '' : name

/** The state of the region picker. The option "不限" has the position -1 and leaves its level empty. */
export function useRegionPicker({ fields, useUnlimited, ...start }: RegionPickerOptions) {
  const regions = shallowRef<RegionNode[]>([])
  const failed = ref(false)
  const region = ref<Region>({ province: named(start.province), city: named(start.city), dist: named(start.dist) })
  const positions = ref<Positions>([0, 0, 0])
  const first = useUnlimited ? -1 : 0

  const places = computed<RegionNode[][]>(() => {
    const cities = regions.value[positions.value[0]]?.children ?? []
    return [regions.value, cities, cities[positions.value[1]]?.children ?? []]
  })

  const shownLevels = computed(() => levels.slice(0, levels.indexOf(fields()) + 1))

  /** One row for each level; none before the list has loaded. */
  const rows = computed(() => regions.value.length
    ? shownLevels.value.map((level, depth) => ({
        level,
        items: [...useUnlimited ? [UNLIMITED] : [], ...(places.value[depth] ?? []).map(({ name }) => name)],
        index: (positions.value[depth] ?? 0) - first,
        text: region.value[level] || (positions.value[depth] === -1 ? UNLIMITED : ''),
      }))
    : [])

  async function load() {
    failed.value = false
    try {
      regions.value = await loadRegions()
      place()
    }
    catch (error) {
      failed.value = true
      console.error('Loading the regions failed:', error)
      core.toast('地区列表加载失败')
    }
  }

  function place() {
    const found = locate(regions.value, region.value)
    // Add the parents of a city or district that was given alone.
    region.value.province ||= regions.value[found[0]]?.name ?? ''
    region.value.city ||= regions.value[found[0]]?.children?.[found[1]]?.name ?? ''
    positions.value = levels.map((level, depth) => region.value[level] ? Math.max(0, found[depth] ?? 0) : first) as Positions
  }

  /** Chooses an item of a level together with its parents, and resets the levels below. */
  function choose(level: Level, index: number) {
    const depth = levels.indexOf(level)
    positions.value[depth] = index + first
    positions.value.fill(first, depth + 1)
    const chosen: Region = { province: '', city: '', dist: '' }
    for (const [at, name] of shownLevels.value.entries())
      chosen[name] = places.value[at]?.[positions.value[at] ?? 0]?.name ?? ''
    region.value = chosen
  }

  /** Returns whether the choice is complete. If not, a toast says what is missing. */
  function check(): boolean {
    const missing = [...new Set<Level>(['province', fields()])].find((level) => {
      const depth = levels.indexOf(level)
      return !region.value[level] && positions.value[depth] !== -1 && (depth === 0 || places.value[depth]?.length)
    })
    if (missing)
      core.toast(requests[missing])
    return !missing
  }

  function clear() {
    region.value = { province: '', city: '', dist: '' }
    positions.value = [first, first, first]
  }

  return { region, rows, failed, load, choose, check, clear }
}
