import { parseRecord, textOf } from '../values'

/** The floating icon in a group's chat, which opens a link or a mini program. */
export interface GroupFloatIcon {
  enabled: 0 | 1
  type: 'link' | 'miniprogram'
  /** stored path of the picture */
  icon: string
  /** its address */
  icon_url: string
  label: string
  link: string
  /** of the WeChat mini program, as are the two fields below */
  appid: string
  path: string
  originalId: string
  /** the address to open when the mini program isn't available */
  weburl: string
}

const texts = ['icon', 'icon_url', 'label', 'link', 'appid', 'path', 'weburl'] as const

/** Normalises a stored icon, which may be a record, JSON text or missing. Additional fields are kept. */
export function normalizeFloatIcon(stored: unknown): GroupFloatIcon {
  const given = parseRecord(stored) ?? {}
  const { enabled, type, originalId, original_id } = given
  return {
    ...given,
    ...Object.fromEntries(texts.map(name => [name, textOf(given[name])])) as Record<typeof texts[number], string>,
    enabled: enabled === true || enabled === 1 || enabled === '1' ? 1 : 0,
    type: type === 'miniprogram' ? type : 'link',
    originalId: textOf(originalId ?? original_id),
  }
}

/** The web address that a manager has entered, with or without its scheme; undefined for any other link. */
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
