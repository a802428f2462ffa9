import type { Coordinates } from '../base/coordinates'
import { distance } from '../base/coordinates'
import type { Landmark } from './landmarks'
import { landmarks } from './landmarks'

/* A fictitious town that covers the whole earth: a grid of streets with one place in each block. */

/** degrees between two streets */
export const BLOCK = 0.004
/** radius of the search for places, in blocks */
const NEAR = 4

const avenues = ['梧桐', '桂花', '海棠', '银杏', '玉兰', '香樟', '紫藤', '枫林', '青松', '杨柳', '石榴']
const lanes = ['文昌', '和平', '长乐', '新华', '永安', '朝阳', '延龄']
const placeKinds = ['地铁站', '咖啡馆', '公园', '菜市场', '书店', '小学', '面馆', '图书馆', '体育馆', '花店', '影院', '医院', '广场']

export interface TownPlace extends Coordinates {
  title: string
  address: string
}

const pick = (names: string[], at: number) => names[((at % names.length) + names.length) % names.length]!

/** Name of a street that runs from west to east. */
export const avenue = (row: number) => `${pick(avenues, row)}路`
/** Name of a street that runs from south to north. */
export const lane = (column: number) => `${pick(lanes, column)}街`

export const nearestLandmark = (point: Coordinates) => landmarks.reduce((best, other) => distance(point, other) < distance(point, best) ? other : best)

export type Region = Pick<Landmark, 'province' | 'city' | 'district'>

/** km around a landmark that belong to its region */
const REACH = 100

/** The region of a point; undefined far from all landmarks. */
export function regionAt(point: Coordinates): Region | undefined {
  const landmark = nearestLandmark(point)
  return distance(point, landmark) <= REACH ? landmark : undefined
}

/** km around a landmark that surely belong to its city */
const CITY_CENTRE = 15
/** km from the landmarks of the largest provinces to their borders */
const PROVINCE_REACH = 1300

/**
 * Whether a point can be in a region, whose empty parts match everywhere. Landmarks have no borders, and most places
 * have no landmark: there, only a point that is surely elsewhere is outside.
 */
export function mayLieIn(point: Coordinates, region: Region): boolean {
  const isInside = (place?: Region) => (['province', 'city', 'district'] as const).every(part => !region[part] || region[part] === place?.[part])
  if (region.city && landmarks.some(isInside))
    return isInside(regionAt(point))
  if (region.district)
    return mayLieIn(point, { ...region, district: '' })
  const nearest = nearestLandmark(point)
  if (distance(point, nearest) <= CITY_CENTRE)
    return isInside(nearest)
  const ofProvince = landmarks.filter(({ province }) => province === region.province)
  return (ofProvince.length ? ofProvince : [nearest]).some(landmark => distance(point, landmark) <= PROVINCE_REACH)
}

function placeAt(row: number, column: number): TownPlace {
  const number = 8 + Math.abs(row * 37 + column * 11) % 180
  const point = { lat: (row + 0.3) * BLOCK, lng: (column + 0.55) * BLOCK }
  const { province, city, district } = nearestLandmark(point)
  const street = avenue(row)
  return {
    ...point,
    title: `${street}${pick(placeKinds, row * 5 + column * 3)}`,
    address: `${province === city ? '' : province}${city}${district}${street}${number}号，近${lane(column)}`,
  }
}

/** Places around a point, the nearest first. */
export function placesNear(point: Coordinates, blocks = NEAR): TownPlace[] {
  const [row, column] = [point.lat, point.lng].map(degrees => Math.floor(degrees / BLOCK)) as [number, number]
  const steps = Array.from({ length: 2 * blocks + 1 }, (_, at) => at - blocks)
  return steps.flatMap(down => steps.map(across => placeAt(row + down, column + across)))
    .sort((one, other) => distance(point, one) - distance(point, other))
}

/**
 * Searches places nearby and all landmarks. Matches in the name come before those in the address, nearer ones first.
 */
export function searchPlaces(keyword: string, point: Coordinates): TownPlace[] {
  const sights = landmarks.map(({ title, province, city, district, lat, lng }) => ({ title, lat, lng, address: `${province === city ? '' : province}${city}${district}` }))
  const isCalled = ({ title }: TownPlace) => title.includes(keyword)
  return [...sights, ...placesNear(point, 2 * NEAR)]
    .filter(place => isCalled(place) || `${place.address}${place.title}`.includes(keyword))
    .sort((one, other) => Number(isCalled(other)) - Number(isCalled(one)) || distance(point, one) - distance(point, other))
}
