import { text } from './params'

/** degrees */
export interface Coordinates {
  lat: number
  lng: number
}

/** Reads coordinates that a phone has sent; undefined when they are invalid. */
export function coordinatesOf(latitude: unknown, longitude: unknown): Coordinates | undefined {
  const [lat, lng] = [latitude, longitude].map(value => Number.parseFloat(text(value))) as [number, number]
  return Math.abs(lat) <= 90 && Math.abs(lng) <= 180 ? { lat, lng } : undefined
}

/** The distance in km. */
export function distance(one: Coordinates, other: Coordinates): number {
  const [from, to] = [one, other].map(({ lat, lng }) => ({ lat: lat * Math.PI / 180, lng: lng * Math.PI / 180 })) as [Coordinates, Coordinates]
  return 6371 * Math.acos(Math.min(1, Math.sin(from.lat) * Math.sin(to.lat) + Math.cos(from.lat) * Math.cos(to.lat) * Math.cos(from.lng - to.lng)))
}
