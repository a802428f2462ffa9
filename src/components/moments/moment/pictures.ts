import { isRecord } from '@/shared/values'

function pictureAddress(picture: unknown): string {
  if (typeof picture === 'string')
    return picture.trim()
  if (!isRecord(picture))
    return ''
  const address = [picture.url, picture.path, picture.src, picture.image].find(Boolean)
  return typeof address === 'string' ? address.trim() : ''
}

function readList(text: string): unknown {
  try {
    return text.startsWith('[') ? JSON.parse(text) : text
  }
  catch {
    return text
  }
}

/** Returns the addresses of pictures. Accepts a list of addresses or records, such a list as JSON, or a single address. */
export function normalizePics(pics: unknown): string[] {
  const given = typeof pics === 'string' ? readList(pics.trim()) : pics
  const list: unknown[] = Array.isArray(given) ? given : [given]
  return list.map(pictureAddress).filter(Boolean)
}

export interface Size {
  width: number
  height: number
}

export const defaultSize: Size = { width: 420, height: 315 }

const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value))

/** The displayed size of a single picture, in design units. */
export function resolveSingleSize({ width, height }: Size): Size {
  if (!(width > 0 && height > 0))
    return defaultSize
  const isTall = Math.round(480 * height / width) > 540
  return {
    width: clamp(isTall ? Math.round(540 * width / height) : 480, 180, 480),
    height: clamp(isTall ? 540 : Math.round(480 * height / width), 160, 540),
  }
}
