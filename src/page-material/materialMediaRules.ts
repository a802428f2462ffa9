/*
 * Brings loosely shaped media records into one form with a type, an address, a display address and
 * a name. The address is taken from the first filled field and completed with an origin or a
 * resolver; for a video it then serves as the base of the cover. Missing or malformed media lead
 * to empty texts, an empty list or the type "file". No state is kept between calls.
 */
import { isRecord } from '@/shared/values'
import type { GivenMedia, MaterialKind, MaterialMedia } from '@/utils/materialForward/materialForward.dto'

interface AddressOptions {
  /** its origin is added to relative addresses */
  baseUrl?: string
  /**
   * Asked when `baseUrl` yields no origin. An empty answer leaves the address as it was.
   */
  resolveUrl?: (address: string) => string
}

interface CoverSources {
  /** selected by the member */
  manualPoster?: string
  /** from the phone's video picker */
  selectorPoster?: string
  /** created by the server */
  uploadPoster?: string
}

const extensions: Record<string, string[]> = {
  image: ['gif', 'jpeg', 'jpg', 'png', 'webp'],
  video: ['3gp', 'avi', 'm4v', 'mkv', 'mov', 'mp4'],
}
/**
 * Addresses that start with one of these are returned as given, apart from trimming.
 */
const ownScheme = /^(?:https?|blob|content|data|file|wxfile):/i

const trimmed = (value: unknown) => typeof value === 'string' ? value.trim() : ''

/** The file name of an address: "b.png" for "https://site/a/b.png?size=2#top". */
const lastPart = (address: string) => address.replace(/[?#].*$/s, '').split('/').at(-1) ?? ''

/**
 * A known `type` wins, whatever its case. Otherwise the extension of the first filled address
 * decides, with "file" as the fallback.
 */
export function inferMaterialMediaType(source?: unknown): MaterialKind {
  const { type, url, showUrl, path, src } = isRecord(source) ? source : { url: source }
  const named = trimmed(type).toLowerCase()
  if (named === 'image' || named === 'video' || named === 'file')
    return named
  const name = lastPart(trimmed(url || showUrl || path || src))
  // Without the check for a dot, a file named just "mp4" would count as a video.
  const extension = name.includes('.') ? name.split('.').at(-1)!.toLowerCase() : ''
  return (['image', 'video'] as const).find(kind => extensions[kind]!.includes(extension)) ?? 'file'
}

/** Adds the origin to a relative address. */
export function normalizeMaterialUrl(address?: unknown, { baseUrl, resolveUrl }: AddressOptions = {}): string {
  const given = trimmed(address)
  const base = trimmed(baseUrl)
  if (!given || ownScheme.test(given))
    return given
  // Such an address lacks just the scheme, which comes from the base or else is https.
  if (given.startsWith('//'))
    return `${/^https?:/i.exec(base)?.[0] ?? 'https:'}${given}`
  const [origin] = /^https?:\/\/[^/?#]+/i.exec(base) ?? []
  if (origin)
    return `${origin}/${given.replace(/^(?:\.?\/)+/, '')}`
  return trimmed(resolveUrl?.(given)) || given
}

export function normalizeMaterialMediaItem(source?: unknown, options: AddressOptions = {}): MaterialMedia {
  const given: GivenMedia = isRecord(source) ? source : { url: trimmed(source) }
  const raw = trimmed(given.url || given.path || given.showUrl || given.src)
  const type = inferMaterialMediaType(given)
  const url = normalizeMaterialUrl(raw, options)
  const showUrl = normalizeMaterialUrl(given.showUrl || raw, options) || url
  // The given fields come first, so that the normalized ones replace them and unknown ones
  // survive.
  return {
    ...given,
    type,
    url,
    showUrl,
    name: trimmed(given.name) || lastPart(url),
    // A relative cover has the same origin as its video.
    ...type === 'video' && { poster: normalizeMaterialUrl(given.poster, { ...options, baseUrl: showUrl || url || options.baseUrl }) },
  }
}

export const normalizeMaterialMediaList = (sources?: unknown, options?: AddressOptions): MaterialMedia[] =>
  Array.isArray(sources) ? sources.map(source => normalizeMaterialMediaItem(source, options)) : []

/** The first available cover: the member's, then the phone's, then the server's. */
export function pickVideoCoverSource({ manualPoster, selectorPoster, uploadPoster }: CoverSources = {}) {
  // The order sets the priority.
  const candidates = [['manual', manualPoster], ['selector', selectorPoster], ['upload', uploadPoster]] as const
  const [source, value] = candidates.find(([, poster]) => trimmed(poster)) ?? ['empty', '']
  return { source, value: trimmed(value) }
}

/**
 * Gives an empty text if no source has a cover.
 */
export const resolveVideoPoster = (sources?: CoverSources, options?: AddressOptions) =>
  normalizeMaterialUrl(pickVideoCoverSource(sources).value, options)
