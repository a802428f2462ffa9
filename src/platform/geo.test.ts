/*
 * Checks the coordinate conversions against a known pair of points and by converting there and
 * back.
 */
import { expect, it } from 'vitest'
import { fromPixels, toGcj02, toPixels, toWgs84 } from './geo'

it('converts between the satellites’ and the maps’ system', () => {
  const satellite = { lat: 31.1774276, lng: 121.5272106 }
  const map = toGcj02(satellite)
  expect(map.lat).toBeCloseTo(31.175304, 5)
  expect(map.lng).toBeCloseTo(121.531542, 5)
  expect(toWgs84(map).lat).toBeCloseTo(satellite.lat, 6)
  expect(toWgs84(map).lng).toBeCloseTo(satellite.lng, 6)
  // Longitude 2.35 is below the limit of 72.004, so the position comes back as an unshifted copy.
  expect(toGcj02({ lat: 48.85, lng: 2.35 })).toEqual({ lat: 48.85, lng: 2.35 })
})

it('converts pixels back to the position', () => {
  const place = fromPixels(toPixels({ lat: -33.86, lng: 151.2 }, 16), 16)
  expect(place.lat).toBeCloseTo(-33.86, 8)
  expect(place.lng).toBeCloseTo(151.2, 8)
})
