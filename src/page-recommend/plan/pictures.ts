import { isRecord } from '@/shared/values'

export interface PlanPicture {
  pic: string
  /** what a tap opens; may be empty */
  url: string
}

/** Values that aren't text count as empty. */
const trimmed = (value: unknown) => typeof value === 'string' ? value.trim() : ''
const pictureOf = ({ pic, image, url }: Record<string, unknown>): PlanPicture[] => {
  const address = trimmed(pic) || trimmed(image)
  return address ? [{ pic: address, url: trimmed(url) }] : []
}

function listIn(content: unknown): unknown[] {
  try {
    const list: unknown = typeof content === 'string' ? JSON.parse(content) : content
    return Array.isArray(list) ? list : []
  }
  catch {
    return []
  }
}

/** Reads single pictures and carousels, which servers send as a list or as a record. */
export function readPictures(entries: unknown): PlanPicture[] {
  const list = Array.isArray(entries) ? entries : isRecord(entries) ? Object.values(entries) : []
  return list.filter(isRecord).flatMap((entry) => {
    if (entry.type === 'carousel' && entry.content)
      return listIn(entry.content).filter(isRecord).flatMap(({ pic, url }) => pictureOf({ pic, url }))
    return !entry.type || entry.type === 'pic' || entry.type === 'carousel' ? pictureOf(entry) : []
  })
}
