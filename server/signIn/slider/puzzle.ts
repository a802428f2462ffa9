import type { Pixel } from './png'
import { randomInt } from 'node:crypto'
import { drawPng } from './png'

const WIDTH = 600
const HEIGHT = 320
const PIECE = 108
const MARGIN = 16

type Colour = readonly [number, number, number]

/** Sky above, sky at the horizon, sun, and the hills from far to near. */
const moods: readonly (readonly Colour[])[] = [
  [[92, 157, 214], [244, 214, 190], [255, 246, 222], [138, 164, 190], [84, 134, 140], [38, 92, 88]],
  [[64, 66, 122], [243, 158, 130], [255, 226, 170], [148, 100, 138], [94, 68, 116], [48, 40, 80]],
  [[126, 196, 206], [232, 243, 226], [255, 255, 244], [150, 194, 178], [92, 156, 120], [44, 112, 80]],
]

/** 0 outside, 1 inside, soft at the edge; `distance` is negative inside. */
const cover = (distance: number) => Math.min(1, Math.max(0, 0.5 - distance))

const blend = (from: number, to: number, share: number) => Math.round(from + (to - from) * share)

function mix(from: Colour, to: Colour, share: number): Colour {
  if (share === 0 || share === 1)
    return share ? to : from
  return [blend(from[0], to[0], share), blend(from[1], to[1], share), blend(from[2], to[2], share)]
}

/** A landscape that looks different each time. */
function landscape(): (x: number, y: number) => Colour {
  const [above, horizon, sun, ...hills] = moods[randomInt(moods.length)] as readonly [Colour, Colour, Colour, ...Colour[]]
  const sunAt = { x: randomInt(80, WIDTH - 80), y: randomInt(60, 130), radius: randomInt(24, 40) }
  const ridges = hills.map((colour, index) => {
    const [shift, length] = [randomInt(1000), randomInt(70, 120)]
    const height = 150 + index * 54
    const at = (x: number) => height + 24 * Math.sin((x + shift) / length) + 10 * Math.sin((x + shift) / length * 2.7)
    return { colour, heights: Float64Array.from({ length: WIDTH }, (_, x) => at(x)) }
  })
  const sky = Array.from({ length: HEIGHT }, (_, y) => mix(above, horizon, Math.min(1, y / 220)))
  return (x, y) => {
    const [dx, dy] = [x - sunAt.x, y - sunAt.y]
    let seen = mix(sky[y]!, sun, cover(Math.sqrt(dx * dx + dy * dy) - sunAt.radius))
    for (const { colour, heights } of ridges)
      seen = mix(seen, colour, cover((heights[x] ?? 0) - y))
    return seen
  }
}

/** Distance to the outline of the piece, a rounded square with a knob and a notch, seen from its upper left corner. */
function outline(x: number, y: number): number {
  const half = 38
  const middle = { x: half + 4, y: PIECE - half - 4 }
  const [dx, dy] = [Math.abs(x - middle.x) - half + 8, Math.abs(y - middle.y) - half + 8]
  const square = Math.hypot(Math.max(dx, 0), Math.max(dy, 0)) + Math.min(Math.max(dx, dy), 0) - 8
  const knob = Math.min(
    Math.hypot(x - middle.x, y - (middle.y - half - 6)) - 15,
    Math.hypot(x - (middle.x + half + 6), y - middle.y) - 15,
  )
  return Math.min(square, knob)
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

export function drawPuzzle(): Puzzle {
  const left = randomInt(PIECE + MARGIN * 2, WIDTH - PIECE - MARGIN)
  const top = randomInt(MARGIN, HEIGHT - PIECE - MARGIN)
  const colourAt = landscape()
  const edge = (distance: number) => cover(Math.abs(distance) - 1.5)

  const picture = drawPng(WIDTH, HEIGHT, (x, y): Pixel => {
    const isNear = x >= left && x < left + PIECE && y >= top && y < top + PIECE
    const distance = isNear ? outline(x - left, y - top) : PIECE
    if (distance > 3) {
      const [red, green, blue] = colourAt(x, y)
      return [red, green, blue, 255]
    }
    const hollow = mix(colourAt(x, y), [0, 0, 0], 0.5 * cover(distance))
    return [...mix(hollow, [255, 255, 255], 0.6 * edge(distance)), 255]
  })
  const piece = drawPng(PIECE, PIECE, (x, y): Pixel => {
    const distance = outline(x, y)
    return [...mix(colourAt(x + left, y + top), [255, 255, 255], 0.9 * edge(distance)), Math.round(255 * cover(distance - 1))]
  })
  return { left, top, picture, piece, width: WIDTH, size: PIECE }
}
