export interface Position {
  lat: number
  lng: number
}

const SEMI_MAJOR_AXIS = 6378245
const ECCENTRICITY_SQUARED = 0.00669342162296594323
const { PI, sin, cos, sqrt, abs } = Math

function isAbroad({ lat, lng }: Position): boolean {
  return lng < 72.004 || lng > 137.8347 || lat < 0.8293 || lat > 55.8271
}

/** A sum of sines, each defined by amplitude and frequency. */
function waves(value: number, ...terms: [amplitude: number, frequency: number][]): number {
  return terms.reduce((sum, [amplitude, frequency]) => sum + amplitude * sin(value * frequency * PI), 0) * 2 / 3
}

function northShift(x: number, y: number): number {
  return -100 + 2 * x + 3 * y + 0.2 * y * y + 0.1 * x * y + 0.2 * sqrt(abs(x))
    + waves(x, [20, 6], [20, 2]) + waves(y, [20, 1], [40, 1 / 3]) + waves(y, [160, 1 / 12], [320, 1 / 30])
}

function eastShift(x: number, y: number): number {
  return 300 + x + 2 * y + 0.1 * x * x + 0.1 * x * y + 0.1 * sqrt(abs(x))
    + waves(x, [20, 6], [20, 2], [20, 1], [40, 1 / 3], [150, 1 / 12], [300, 1 / 30])
}

/** Converts WGS-84, the system of satellites, to GCJ-02, the system of maps in mainland China. */
export function toGcj02(position: Position): Position {
  if (isAbroad(position))
    return { ...position }
  const { lat, lng } = position
  const x = lng - 105
  const y = lat - 35
  const angle = lat / 180 * PI
  const magic = 1 - ECCENTRICITY_SQUARED * sin(angle) ** 2
  const metresNorth = SEMI_MAJOR_AXIS * (1 - ECCENTRICITY_SQUARED) / magic ** 1.5
  const metresEast = SEMI_MAJOR_AXIS / sqrt(magic) * cos(angle)
  return {
    lat: lat + northShift(x, y) * 180 / (metresNorth * PI),
    lng: lng + eastShift(x, y) * 180 / (metresEast * PI),
  }
}

/** There is no inverse formula; three iterations are accurate to centimetres. */
export function toWgs84(position: Position): Position {
  let guess = position
  for (let round = 0; round < 3; round++) {
    const { lat, lng } = toGcj02(guess)
    guess = { lat: guess.lat + position.lat - lat, lng: guess.lng + position.lng - lng }
  }
  return guess
}

const TILE_SIZE = 256

/** The position in pixels from the top left corner of the world map, at a zoom level of common web maps. */
export function toPixels({ lat, lng }: Position, zoom: number): { x: number, y: number } {
  const size = TILE_SIZE * 2 ** zoom
  const sine = sin(lat / 180 * PI)
  return { x: (lng + 180) / 360 * size, y: (0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * PI)) * size }
}

export function fromPixels({ x, y }: { x: number, y: number }, zoom: number): Position {
  const size = TILE_SIZE * 2 ** zoom
  const lng = x / size * 360 - 180
  return {
    lat: Math.atan(Math.sinh(PI * (1 - 2 * y / size))) / PI * 180,
    lng: ((lng + 540) % 360) - 180,
  }
}

export function metresPerPixel(lat: number, zoom: number): number {
  return 2 * PI * 6378137 * cos(lat / 180 * PI) / (TILE_SIZE * 2 ** zoom)
}
