import { toGcj02, type Position } from './geo'
import { withPermission } from './permissions'
import { openSurface } from './ui'

export interface Place {
  name: string
  address: string
  latitude: number
  longitude: number
}

export interface PlaceView {
  latitude: number
  longitude: number
  /** zoom step of the map */
  scale?: number
  name?: string
  address?: string
}

const placeChooser = () => import('./PlaceChooser.vue')
const placeMap = () => import('./PlaceMap.vue')

/** The phone's position in GCJ-02, the system of the maps, or in WGS-84. */
export async function currentPosition(system: 'gcj02' | 'wgs84' = 'gcj02'): Promise<Position> {
  const { coords } = await withPermission('location', () => new Promise<GeolocationPosition>((resolve, reject) => {
    if (!navigator.geolocation)
      return reject(new Error('This device has no location service'))
    navigator.geolocation.getCurrentPosition(resolve, reject, { enableHighAccuracy: true, timeout: 10000, maximumAge: 30000 })
  }))
  const position = { lat: coords.latitude, lng: coords.longitude }
  return system === 'gcj02' ? toGcj02(position) : position
}

/** Lets the member choose a place, near the given point or their own position. */
export function chooseLocation({ latitude, longitude }: { latitude?: number, longitude?: number } = {}): Promise<Place | undefined> {
  const near = latitude !== undefined && longitude !== undefined ? { lat: latitude, lng: longitude } : undefined
  return openSurface<Place>(placeChooser, { near })
}

/** Settles when the member has closed the map. */
export async function openLocation(place: PlaceView): Promise<void> {
  await openSurface(placeMap, { place })
}
