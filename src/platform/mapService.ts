import type { Position } from './geo'
import { request } from './http'
import type { Place } from './location'

/** Host and key of the map web service. Without a host, requests go to the app's own origin. */
const service = { host: '', key: '' }

export const setMapService = (settings: typeof service) => Object.assign(service, settings)

/** metres around the member in which places are searched first */
const SEARCH_RADIUS = 1000

export interface FoundPlace extends Place {
  /** metres */
  distance?: number
}

interface Poi {
  title: string
  address?: string
  location: Position
  _distance?: number
}

interface Geocode {
  address?: string
  ad_info?: { province?: string, city?: string, district?: string }
  pois?: Poi[]
}

interface Reply {
  status: number
  message?: string
  result?: Geocode
  data?: Poi[]
}

async function ask(path: string, data: Record<string, unknown>, signal?: AbortSignal): Promise<Reply> {
  const reply = (await request({ url: `${service.host}/ws/${path}`, data: { ...data, key: service.key }, signal })).data as Reply | null
  if (reply?.status !== 0)
    throw new Error(reply?.message ?? '')
  return reply
}

const toPlace = ({ title, address = '', location, _distance }: Poi): FoundPlace =>
  ({ name: title, address, latitude: location.lat, longitude: location.lng, distance: _distance })

/** The address of a position, with nearby places if `places` is set. */
export const geocode = async ({ lat, lng }: Position, places = false, signal?: AbortSignal): Promise<Geocode> =>
  (await ask('geocoder/v1/', { location: `${lat},${lng}`, get_poi: Number(places) }, signal)).result ?? {}

/** Places whose name contains the keyword, or all places near the position. */
export async function findPlaces(keyword: string, near: Position, signal?: AbortSignal): Promise<FoundPlace[]> {
  const found = keyword
    ? (await ask('place/v1/search', { keyword, boundary: `nearby(${near.lat},${near.lng},${SEARCH_RADIUS},1)`, page_size: 20 }, signal)).data
    : (await geocode(near, true, signal)).pois
  return (found ?? []).map(toPlace)
}

/** The address of a map picture around a position. */
export function mapPicture({ lat, lng }: Position, zoom: number, { width, height }: { width: number, height: number }): string {
  const query = new URLSearchParams({ center: `${lat.toFixed(6)},${lng.toFixed(6)}`, zoom: String(zoom), size: `${width}*${height}`, key: service.key })
  return `${service.host}/ws/staticmap/v2/?${query}`
}
