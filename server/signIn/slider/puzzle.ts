import { randomInt } from 'node:crypto'
import sharp from 'sharp'

const WIDTH = 600
const HEIGHT = 320
const PIECE = 108
const MARGIN = 16

/** Sky above, sky at the horizon, sun, and the hills from far to near. */
const moods = [
  ['#5c9dd6', '#f4d6be', '#fff6de', '#8aa4be', '#54868c', '#265c58'],
  ['#40427a', '#f39e82', '#ffe2aa', '#94648a', '#5e4474', '#302850'],
  ['#7ec4ce', '#e8f3e2', '#fffff4', '#96c2b2', '#5c9c78', '#2c7050'],
] as const

/** A rounded square with a knob above and one at its side, seen from the upper left corner of the piece. */
const outline = 'M12 30H29a15 15 0 1 1 26 0H72a8 8 0 0 1 8 8V53a15 15 0 1 1 0 26V96a8 8 0 0 1-8 8H12a8 8 0 0 1-8-8V38a8 8 0 0 1 8-8Z'

function hill(colour: string, height: number): string {
  const [shift, length] = [randomInt(1000), randomInt(70, 120)]
  const ridge = Array.from({ length: WIDTH / 10 + 1 }, (_, step) => {
    const at = (step * 10 + shift) / length
    return `L${step * 10} ${Math.round(height + 24 * Math.sin(at) + 10 * Math.sin(at * 2.7))}`
  })
  return `<path fill="${colour}" d="M0 ${HEIGHT}${ridge.join('')}V${HEIGHT}Z"/>`
}

/** A landscape that looks different each time. */
function landscape(): string {
  const [above, horizon, sun, ...hills] = moods[randomInt(moods.length)]!
  return `<linearGradient id="sky" x2="0" y2="1"><stop stop-color="${above}"/><stop offset=".7" stop-color="${horizon}"/></linearGradient>
    <rect width="${WIDTH}" height="${HEIGHT}" fill="url(#sky)"/>
    <circle cx="${randomInt(80, WIDTH - 80)}" cy="${randomInt(60, 130)}" r="${randomInt(24, 40)}" fill="${sun}"/>
    ${hills.map((colour, index) => hill(colour, 150 + index * 54)).join('')}`
}

/** Drawn beside the main thread, as a "data:" address. */
async function draw(width: number, height: number, content: string): Promise<string> {
  const picture = await sharp(Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${content}</svg>`)).webp({ quality: 90 }).toBuffer()
  return `data:image/webp;base64,${picture.toString('base64')}`
}

export interface Puzzle {
  /** where the piece belongs, in px of the picture */
  left: number
  top: number
  picture: string
  piece: string
  /** of the picture */
  width: number
  /** of the piece */
  size: number
}

export async function drawPuzzle(): Promise<Puzzle> {
  const left = randomInt(PIECE + MARGIN * 2, WIDTH - PIECE - MARGIN)
  const top = randomInt(MARGIN, HEIGHT - PIECE - MARGIN)
  const view = landscape()
  const edge = (fill: string) => `<path d="${outline}" fill="${fill}" stroke="#fff" stroke-opacity=".8" stroke-width="2"/>`
  const [picture, piece] = await Promise.all([
    draw(WIDTH, HEIGHT, `${view}<g transform="translate(${left} ${top})">${edge('rgba(0,0,0,.5)')}</g>`),
    draw(PIECE, PIECE, `<clipPath id="piece"><path d="${outline}"/></clipPath><g clip-path="url(#piece)"><g transform="translate(${-left} ${-top})">${view}</g></g>${edge('none')}`),
  ])
  return { left, top, picture, piece, width: WIDTH, size: PIECE }
}
