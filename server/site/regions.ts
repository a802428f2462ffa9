import { areaList } from '@vant/area-data'

interface RegionNode {
  name: string
  children?: RegionNode[]
}

const { province_list, city_list, county_list } = areaList

/** From here on the codes are those of Taiwan, Hong Kong and Macao, which are divided differently. */
const OFF_MAINLAND = '71'

const within = (list: Record<string, string>, prefix: string) => Object.entries(list).filter(([code]) => code.startsWith(prefix))

function districts(cityCode: string): RegionNode[] {
  const places = within(county_list, cityCode.slice(0, 4))
  // A few mainland cities have no districts: the data set lists their towns instead.
  if (cityCode < OFF_MAINLAND && places.some(([, name]) => /(?:镇|街道)$/.test(name)))
    return []
  return places.map(([, name]) => ({ name }))
}

/** Provinces with their cities, and these with their districts: the file "address.json". */
export const regions: RegionNode[] = Object.entries(province_list).map(([code, name]) => ({
  name,
  children: within(city_list, code.slice(0, 2)).map(([cityCode, city]) => ({ name: city, children: districts(cityCode) })),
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
