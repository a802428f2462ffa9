/** Sizes of the picture and the piece, in units of the drawing. */
export const size = { width: 600, height: 320, piece: 108 }

/** smallest distance of the hole from the edges and from the piece */
const MARGIN = 16

/** Sky above, sky at the horizon, sun, and the hills from far to near. */
const palettes = [
  ['#5c9dd6', '#f4d6be', '#fff6de', '#8aa4be', '#54868c', '#265c58'],
  ['#40427a', '#f39e82', '#ffe2aa', '#94648a', '#5e4474', '#302850'],
  ['#7ec4ce', '#e8f3e2', '#fffff4', '#96c2b2', '#5c9c78', '#2c7050'],
] as const

export interface Puzzle {
  /** where the piece belongs */
  left: number
  top: number
  sky: { above: string, horizon: string }
  sun: { x: number, y: number, radius: number, colour: string }
  hills: { colour: string, path: string }[]
}

const between = (least: number, most: number) => least + Math.floor(Math.random() * (most - least))

function ridge(height: number): string {
  const [shift, length] = [between(0, 1000), between(70, 120)]
  const points = Array.from({ length: size.width / 10 + 1 }, (_, step) => {
    const at = (step * 10 + shift) / length
    return `L${step * 10} ${Math.round(height + 24 * Math.sin(at) + 10 * Math.sin(at * 2.7))}`
  })
  return `M0 ${size.height}${points.join('')}V${size.height}Z`
}

/** A random landscape. The hole is never at the left edge, where the piece starts. */
export function makePuzzle(): Puzzle {
  const { width, height, piece } = size
  const [above, horizon, sun, ...hills] = palettes[between(0, palettes.length)]!
  return {
    left: between(piece + MARGIN * 2, width - piece - MARGIN),
    top: between(MARGIN, height - piece - MARGIN),
    sky: { above, horizon },
    sun: { x: between(80, width - 80), y: between(60, 130), radius: between(24, 40), colour: sun },
    hills: hills.map((colour, index) => ({ colour, path: ridge(150 + index * 54) })),
  }
}
