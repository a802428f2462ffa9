import { download } from './files'

export type PictureSource = string | Blob

/** Loads a picture from any site so that it can be drawn on a canvas. Rejects when there is no picture. */
export async function loadPicture(source: PictureSource): Promise<HTMLImageElement> {
  // A picture loaded directly from another site would make the canvas unreadable.
  const path = URL.createObjectURL(typeof source === 'string' ? await download(source) : source)
  try {
    const picture = new Image()
    picture.src = path
    await picture.decode()
    return picture
  }
  finally {
    URL.revokeObjectURL(path)
  }
}

export async function pictureSize(source: PictureSource): Promise<{ width: number, height: number }> {
  const { naturalWidth: width, naturalHeight: height } = await loadPicture(source)
  return { width, height }
}

export function canvasFile(canvas: HTMLCanvasElement, type = 'image/jpeg', quality = 90): Promise<Blob> {
  return new Promise((resolve, reject) => canvas.toBlob(
    file => file ? resolve(file) : reject(new Error('The picture could not be made')),
    type,
    quality / 100,
  ))
}

/** Draws the picture on a canvas in its own proportions, scaled down to `maxSide`. */
export function drawOnCanvas(picture: HTMLImageElement, maxSide: number): CanvasRenderingContext2D {
  const { naturalWidth, naturalHeight } = picture
  const scale = Math.min(1, maxSide / Math.max(naturalWidth, naturalHeight))
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(1, Math.round(naturalWidth * scale))
  canvas.height = Math.max(1, Math.round(naturalHeight * scale))
  const context = canvas.getContext('2d', { willReadFrequently: true })
  if (!context)
    throw new Error('This device has no canvas')
  context.imageSmoothingQuality = 'high'
  // The background of transparent pictures.
  context.fillStyle = '#fff'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return context
}

export interface CompressOptions {
  /** 1 to 100 */
  quality?: number
  /** of the longer side, in pixels */
  maxSide?: number
}

/** Compresses a picture to JPEG. Returns the original file if that isn't smaller, for animated pictures, and after an error. */
export async function compressPicture(file: File, { quality = 80, maxSide = 2560 }: CompressOptions = {}): Promise<File> {
  if (/gif|svg/.test(file.type))
    return file
  try {
    const { canvas } = drawOnCanvas(await loadPicture(file), maxSide)
    const smaller = await canvasFile(canvas, 'image/jpeg', quality)
    return smaller.size < file.size ? new File([smaller], file.name.replace(/(?:\.\w+)?$/, '.jpg'), { type: smaller.type }) : file
  }
  catch {
    return file
  }
}
