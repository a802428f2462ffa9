export const AVATAR_THUMB_DEFAULT = 200
export const AVATAR_THUMB_MIN = 16
export const AVATAR_THUMB_MAX = 1024

/** The host of profile pictures from QQ and WeChat. Their addresses end in "/" and a size. */
const providerHost: string = import.meta.env.VITE_PROVIDER_AVATAR_HOST || 'qlogo.cn'
const providerSizes = { thumb: '/132', origin: '/0' }

const thumbQuery = /\?imageMogr2\/thumbnail\/\d+x\d+$/i

function addressText(address: unknown) {
  if (typeof address === 'number')
    return String(address)
  return typeof address === 'string' ? address.trim() : ''
}

function isWebAddress(address: string) {
  return /^https?:\/\//i.test(address)
}

function isProviderAvatar(address: string) {
  const host = /^https?:\/\/([^/]+)\//i.exec(address)?.[1]?.toLowerCase() ?? ''
  return host === providerHost || host.endsWith(`.${providerHost}`)
}

function thumbEdge(edge: unknown) {
  const pixels = Number.parseInt(String(edge), 10)
  if (!(pixels > 0))
    return AVATAR_THUMB_DEFAULT
  return Math.min(Math.max(pixels, AVATAR_THUMB_MIN), AVATAR_THUMB_MAX)
}

/** The address of a square thumbnail of a stored picture; local paths are returned unchanged. */
export function toThumb(address: unknown, edge: number | string = AVATAR_THUMB_DEFAULT): string {
  const text = addressText(address)
  if (!isWebAddress(text))
    return text
  if (isProviderAvatar(text))
    return text.replace(/\/\d+$/, providerSizes.thumb)

  if (text.includes('?') && !thumbQuery.test(text))
    return text
  const pixels = thumbEdge(edge)
  return `${text.replace(thumbQuery, '')}?imageMogr2/thumbnail/${pixels}x${pixels}`
}

/** The address of the picture in full size. */
export function toOrigin(address: unknown): string {
  const text = addressText(address)
  if (!isWebAddress(text))
    return text
  return isProviderAvatar(text) ? text.replace(/\/\d+$/, providerSizes.origin) : text.replace(thumbQuery, '')
}

export default { AVATAR_THUMB_DEFAULT, AVATAR_THUMB_MIN, AVATAR_THUMB_MAX, toThumb, toOrigin }
