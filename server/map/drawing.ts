/*
 * Turns a view into an SVG string. The zoom gives the pixels per degree, from which follow the
 * projection, the range of visible streets and how many of them are left out. Streets are whole
 * multiples of `BLOCK`, the same grid on which the town puts its places, so both line up.
 */
import type { Coordinates } from '../base/coordinates'
import { landmarks } from './landmarks'
import { avenue, BLOCK, lane, placesNear } from './town'

interface View {
  center: Coordinates
  /** zoom level of web maps: each doubles the scale */
  zoom: number
  width: number
  height: number
}

/**
 * Includes `to` when a step lands on it, and is empty when `to` lies below `from`: 0 to 5 by 2
 * gives 0, 2, 4.
 */
const range = (from: number, to: number, step: number) => Array.from({ length: Math.max(0, Math.floor((to - from) / step) + 1) }, (_, at) => from + at * step)

/** Draws the streets and places around a point as SVG. */
export function drawMap({ center, zoom, width, height }: View): string {
  // At zoom 0 the whole earth is 256 pixels wide. At zoom 16 a degree takes about 46,603 pixels
  // and a block 186.
  const perDegree = 256 * 2 ** zoom / 360
  // Web maps stretch latitudes by 1/cos, about 1.16 at 30.25°. One factor for the whole picture is
  // close enough while it covers a small area.
  const perLatitude = perDegree / Math.cos(center.lat * Math.PI / 180)
  const x = (lng: number) => Math.round(width / 2 + (lng - center.lng) * perDegree)
  // Subtracts because y grows downwards in SVG, but latitude northwards.
  const y = (lat: number) => Math.round(height / 2 - (lat - center.lat) * perLatitude)
  const label = (left: number, top: number, text: string, color: string) =>
    `<text x="${left}" y="${top}" fill="${color}" stroke="#fff" stroke-width="3" paint-order="stroke">${text}</text>`

  // When zoomed out, only every 2nd, 4th … street is drawn.
  const every = 2 ** Math.max(0, Math.ceil(Math.log2(70 / (BLOCK * perDegree))))
  // Starts at a multiple of `every`, so that the same streets stay drawn when the center moves:
  // with 4, an edge at 30007 starts from 30004.
  const visible = (middle: number, half: number) => {
    const [from, to] = [Math.floor((middle - half) / BLOCK / every) * every, Math.ceil((middle + half) / BLOCK)]
    return range(from, to, every)
  }
  const rows = visible(center.lat, height / 2 / perLatitude)
  const columns = visible(center.lng, width / 2 / perDegree)
  const road = (at: number) => at % (4 * every) === 0 ? 'stroke="#fbe3a4" stroke-width="12"' : 'stroke="#fff" stroke-width="7"'
  // `placesNear` reaches just four blocks, too little for a wide view, which shows landmarks
  // instead.
  const isClose = zoom >= 14
  const places = isClose ? placesNear(center) : landmarks

  // Later elements cover earlier ones, so parks lie below streets, and markers on top. A place
  // sits 0.3 blocks north and 0.55 east of its block's corner; the offsets 0.7 and 0.55 lead back
  // to the north-west corner, so a park fills its block.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" font-family="sans-serif" font-size="12" text-anchor="middle">
<rect width="100%" height="100%" fill="#eceff1"/>
${isClose ? places.filter(({ title }) => title.endsWith('公园')).map(({ lat, lng }) => `<rect x="${x(lng - BLOCK * 0.55)}" y="${y(lat + BLOCK * 0.7)}" width="${BLOCK * perDegree}" height="${BLOCK * perLatitude}" fill="#cfe8c9"/>`).join('') : ''}
${rows.map(row => `<path d="M0 ${y(row * BLOCK)}H${width}" ${road(row)}/>`).join('')}
${columns.map(column => `<path d="M${x(column * BLOCK)} 0V${height}" ${road(column)}/>`).join('')}
${isClose ? rows.flatMap(row => columns.filter(column => column % 2 === 0).map(column => label(x((column + 0.5) * BLOCK), y(row * BLOCK) + 4, avenue(row), '#7a8790'))).join('') : ''}
${isClose ? columns.flatMap(column => rows.filter(row => row % 2 === 0).map(row => label(x(column * BLOCK), y((row + 0.5) * BLOCK) + 4, lane(column), '#7a8790'))).join('') : ''}
${places.map(({ title, lat, lng }) => `<circle cx="${x(lng)}" cy="${y(lat)}" r="4" fill="#e58a3c"/>${label(x(lng), y(lat) + 18, title, '#4b5a66')}`).join('')}
</svg>`
}
