import { shallowRef } from 'vue'
import { toGcj02, type Position } from './geo'
import { openOverlay } from './overlays'
import { withPermission } from './permissions'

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

interface LocationScreen {
  /** The place to show; absent when one is to be chosen. */
  place?: PlaceView
  near?: Position
  done: (place?: Place) => void
  fail: (error: unknown) => void
}

/** What `LocationHost.vue` draws. */
export const locationScreen = shallowRef<LocationScreen>()

/** In GCJ-02, the system of the maps, unless the satellites' own is asked for. */
export async function currentPosition(system: 'gcj02' | 'wgs84' = 'gcj02'): Promise<Position> {
  const { coords } = await withPermission('location', () => new Promise<GeolocationPosition>((resolve, reject) => {
    if (!navigator.geolocation)
      return reject(new Error('This device has no location service'))
    navigator.geolocation.getCurrentPosition(resolve, reject, { enableHighAccuracy: true, timeout: 10000, maximumAge: 30000 })
  }))
  const position = { lat: coords.latitude, lng: coords.longitude }
  return system === 'gcj02' ? toGcj02(position) : position
}

function openScreen(screen: Pick<LocationScreen, 'place' | 'near'>): Promise<Place | undefined> {
  locationScreen.value?.done()
  return new Promise((resolve, reject) => {
    const closed = openOverlay(() => opened.done())
    function close() {
      closed()
      if (locationScreen.value === opened)
        locationScreen.value = undefined
    }
    const opened: LocationScreen = {
      ...screen,
      done(place) {
        close()
        resolve(place)
      },
      fail(error) {
        close()
        reject(error)
      },
    }
    locationScreen.value = opened
  })
}

/** The place that the member chose, near the given point or the member's own position. */
export function chooseLocation({ latitude, longitude }: { latitude?: number, longitude?: number } = {}): Promise<Place | undefined> {
  const near = latitude !== undefined && longitude !== undefined ? { lat: latitude, lng: longitude } : undefined
  return openScreen({ near })
}

/** Settles when the member has closed the map. */
export async function openLocation(place: PlaceView): Promise<void> {
  await openScreen({ place })
}
