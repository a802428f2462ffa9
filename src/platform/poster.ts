import { canvasFile } from './pictures'
import { wrapText } from './poster/wrapText'

interface Box {
  x: number
  y: number
  width: number
  height: number
}

interface PosterText {
  /** the centre, left or right end of each line, depending on `align` */
  x: number
  /** the baseline of the first line */
  y: number
  align?: 'left' | 'center' | 'right'
  size?: number
  weight?: number
  color?: string
  /** Longer lines break; what doesn't fit the last one ends in "…". */
  maxWidth?: number
  lines?: number
  lineHeight?: number
}

export interface Poster {
  /** for any other drawing, in the units of the poster */
  context: CanvasRenderingContext2D
  /** Draws a picture that covers the box; `radius` rounds the corners. */
  picture: (picture: HTMLImageElement | HTMLCanvasElement, box: Box, radius?: number) => void
  /** Returns how many lines it took. */
  text: (text: string, style: PosterText) => number
  /** The finished picture in `scale` times the size of the poster. */
  file: (type?: 'image/png' | 'image/jpeg') => Promise<Blob>
}

/** A canvas of a fixed size, independent of the screen. Its pictures come from `loadPicture`. */
export function createPoster(width: number, height: number, { scale = 2, background = '#fff' } = {}): Poster {
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(width * scale)
  canvas.height = Math.round(height * scale)
  const context = canvas.getContext('2d')
  if (!context)
    throw new Error('This device has no canvas')
  context.scale(scale, scale)
  context.imageSmoothingQuality = 'high'
  context.fillStyle = background
  context.fillRect(0, 0, width, height)

  return {
    context,

    picture(picture, { x, y, width, height }, radius = 0) {
      const zoom = Math.max(width / picture.width, height / picture.height)
      const [fullWidth, fullHeight] = [picture.width * zoom, picture.height * zoom]
      context.save()
      context.beginPath()
      context.moveTo(x + radius, y)
      context.arcTo(x + width, y, x + width, y + height, radius)
      context.arcTo(x + width, y + height, x, y + height, radius)
      context.arcTo(x, y + height, x, y, radius)
      context.arcTo(x, y, x + width, y, radius)
      context.clip()
      context.drawImage(picture, x + (width - fullWidth) / 2, y + (height - fullHeight) / 2, fullWidth, fullHeight)
      context.restore()
    },

    text(text, { x, y, align = 'left', size = 28, weight = 400, color = '#1a1a1a', maxWidth = Infinity, lines = 1, lineHeight = size * 1.5 }) {
      context.save()
      context.font = `${weight} ${size}px ${getComputedStyle(document.body).fontFamily}`
      context.fillStyle = color
      context.textAlign = align
      const rows = wrapText(text, maxWidth, lines, part => context.measureText(part).width)
      rows.forEach((row, index) => context.fillText(row, x, y + index * lineHeight))
      context.restore()
      return rows.length
    },

    file: (type = 'image/png') => canvasFile(canvas, type, 95),
  }
}
