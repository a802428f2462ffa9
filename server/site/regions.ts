import { areaList } from '@vant/area-data'

interface RegionNode {
  name: string
  children?: RegionNode[]
}

const { province_list, city_list, county_list } = areaList

/** Codes from here on belong to Taiwan, Hong Kong and Macao, which are divided differently. */
const FIRST_CODE_OFF_MAINLAND = '71'

type CodedPlace = [code: string, name: string]

/** Groups places by the first digits of their codes, which are the code of the region that contains them. */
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
  // For a few mainland cities without districts the data set lists towns, which the app doesn't offer.
  if (cityCode < FIRST_CODE_OFF_MAINLAND && places.some(([, name]) => /(?:镇|街道)$/.test(name)))
    return []
  return places.map(([, name]) => ({ name }))
}

/** Provinces with their cities, and these with their districts: the file "address.json". */
export const regions: RegionNode[] = Object.entries(province_list).map(([code, name]) => ({
  name,
  children: (cities.get(code.slice(0, 2)) ?? []).map(([cityCode, city]) => ({ name: city, children: districts(cityCode) })),
}))

/** Whether these are names of a province, a city in it and a district in that; empty ones are ignored. */
export function isRegion(...names: string[]): boolean {
  let places: RegionNode[] | undefined = regions
  return names.filter(Boolean).every((name) => {
    const found = places?.find(place => place.name === name)
    places = found?.children
    return found !== undefined
  })
}
