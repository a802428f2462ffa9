import { parseRecord } from '../values'

/** The icon that floats over a group's chat and leads elsewhere. */
export interface GroupFloatIcon {
  enabled: 0 | 1
  type: 'link' | 'miniprogram'
  /** stored path of the picture */
  icon: string
  /** its address */
  icon_url: string
  label: string
  link: string
  /** of the WeChat mini program, like the two below */
  appid: string
  path: string
  originalId: string
  /** opens where the mini program can't */
  weburl: string
}

const texts = ['icon', 'icon_url', 'label', 'link', 'appid', 'path', 'weburl'] as const

/** A stored icon, which may be a record, its JSON text or nothing. What it holds besides stays with it. */
export function normalizeFloatIcon(stored: unknown): GroupFloatIcon {
  const given = parseRecord(stored) ?? {}
  const { enabled, type, originalId, original_id } = given
  return {
    ...given,
    ...Object.fromEntries(texts.map(name => [name, String(given[name] ?? '')])) as Record<typeof texts[number], string>,
    enabled: enabled === true || enabled === 1 || enabled === '1' ? 1 : 0,
    type: type === 'miniprogram' ? type : 'link',
    originalId: String(originalId ?? original_id ?? ''),
  }
}

/** The web address that a manager has written, with or without its scheme. Nothing for any other kind of link. */
export function webAddress(text: string): string | undefined {
  const link = text.trim()
  try {
    const { protocol, href } = new URL(/^[a-z][\w+.-]*:/i.test(link) ? link : `https://${link.replace(/^\/\//, '')}`)
    return /^https?:$/.test(protocol) ? href : undefined
  }
  catch {
    return undefined
  }
}
