import type { ReaderOptions } from 'zxing-wasm/reader'
import { drawOnCanvas, loadPicture, type PictureSource } from './pictures'

export interface FoundCode {
  text: string
  /** the centre, as a fraction of the picture's width and height */
  x: number
  y: number
}

/** The decoder has about 1 MB, so it is loaded when it is first needed. */
const reader = () => decoder ??= loadReader().catch((error) => {
  decoder = undefined
  throw error
})
let decoder: ReturnType<typeof loadReader> | undefined

async function loadReader() {
  const [{ prepareZXingModule, readBarcodes }, { default: wasm }] = await Promise.all([
    import('zxing-wasm/reader'),
    import('zxing-wasm/reader/zxing_reader.wasm?url'),
  ])
  await prepareZXingModule({ overrides: { locateFile: () => wasm }, fireImmediately: true })
  return readBarcodes
}

/** Options for camera frames; a still picture may have codes of any format. */
const cameraOptions: ReaderOptions = { formats: ['QRCode', 'EAN13'], tryDownscale: false }

async function findCodes(picture: ImageData, options?: ReaderOptions): Promise<FoundCode[]> {
  const read = await reader()
  return (await read(picture, options)).filter(({ isValid }) => isValid).map(({ text, position }) => {
    const corners = [position.topLeft, position.topRight, position.bottomLeft, position.bottomRight]
    const middle = (side: 'x' | 'y') => corners.reduce((sum, corner) => sum + corner[side], 0) / corners.length
    return { text, x: middle('x') / picture.width, y: middle('y') / picture.height }
  })
}

export const findCameraCodes = (picture: ImageData): Promise<FoundCode[]> => findCodes(picture, cameraOptions)

/**
 * The texts of all codes in a picture, or only of the given formats; an empty list for none. Rejects when the picture
 * can't be loaded.
 */
export async function readCodes(source: PictureSource, formats?: ReaderOptions['formats']): Promise<string[]> {
  const context = drawOnCanvas(await loadPicture(source), 2000)
  const codes = await findCodes(context.getImageData(0, 0, context.canvas.width, context.canvas.height), formats && { formats })
  return codes.map(({ text }) => text)
}
