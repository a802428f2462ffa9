import { areaList } from '@vant/area-data'

interface RegionNode {
  name: string
  children?: RegionNode[]
}

const { province_list, city_list, county_list } = areaList

/** From here on the codes are those of Taiwan, Hong Kong and Macao, which are divided differently. */
const FIRST_CODE_OFF_MAINLAND = '71'

type CodedPlace = [code: string, name: string]

/** By the first digits of their codes, which are those of the place around them. */
function groupByPrefix(list: Record<string, string>, digits: number): Map<string, CodedPlace[]> {
  const groups = new Map<string, CodedPlace[]>()
  for (const place of Object.entries(list)) {
    const prefix = place[0].slice(0, digits)
    groups.set(prefix, [...groups.get(prefix) ?? [], place])
  }
  return groups
}

const cities = groupByPrefix(city_list, 2)
const counties = groupByPrefix(county_list, 4)

function districts(cityCode: string): RegionNode[] {
  const places = counties.get(cityCode.slice(0, 4)) ?? []
  // A few mainland cities have no districts: the data set lists their towns instead.
  if (cityCode < FIRST_CODE_OFF_MAINLAND && places.some(([, name]) => /(?:镇|街道)$/.test(name)))
    return []
  return places.map(([, name]) => ({ name }))
}

/** Provinces with their cities, and these with their districts: the file "address.json". */
export const regions: RegionNode[] = Object.entries(province_list).map(([code, name]) => ({
  name,
  children: (cities.get(code.slice(0, 2)) ?? []).map(([cityCode, city]) => ({ name: city, children: districts(cityCode) })),
}))

/** Whether each name given lies in the one before it. */
export function isRegion(...names: string[]): boolean {
  let places: RegionNode[] | undefined = regions
  return names.filter(Boolean).every((name) => {
    const found = places?.find(place => place.name === name)
    places = found?.children
    return found !== undefined
  })
}
