import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import type { Context, Next } from 'hono'
import sharp from 'sharp'

const thumbnailQuery = /^\?imageMogr2\/thumbnail\/(\d{2,4})x(\d{2,4})$/
const thumbnailPath = /^(?:\/[\w-]+)+\.(?:jpg|png|webp|svg)$/

/** In pixels, after the rotation that phones store beside the picture. Undefined when the file is no picture. */
export async function pictureSize(file: string): Promise<{ width: number, height: number } | undefined> {
  try {
    const { autoOrient } = await sharp(file).metadata()
    return autoOrient
  }
  catch {
    return undefined
  }
}

/** Middleware that serves a scaled copy when the query asks for a thumbnail; other requests pass. */
export function thumbnails(folder: string, prefix: string) {
  return async (c: Context, next: Next) => {
    const [, width, height] = thumbnailQuery.exec(new URL(c.req.url).search) ?? []
    const path = c.req.path.replace(prefix, '')
    const file = join(folder, path)
    if (!width || !height || !thumbnailPath.test(path) || !await stat(file).catch(() => undefined))
      return next()
    const picture = await sharp(file)
      .rotate()
      .resize(Number(width), Number(height), { fit: 'inside', withoutEnlargement: true })
      .webp({ quality: 80 })
      .toBuffer()
    return c.body(new Uint8Array(picture), 200, { 'content-type': 'image/webp', 'cache-control': 'public, max-age=31536000, immutable' })
  }
}
