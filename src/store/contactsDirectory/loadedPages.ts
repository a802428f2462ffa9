import type { ContactRow } from '@/core/contactsCompact'
import type { ContactsBucket, ContactsSummary } from './record'

/** Rows that follow each other under a letter. */
export interface LoadedPage {
  letter: string
  /** place of the first row under its letter */
  start: number
  rows: ContactRow[]
}

/** A part of the list to ask for, with the place that its first row or the row after its last one has. */
export interface ContactsQuestion {
  letter: string
  cursor: string
  start?: number
  end?: number
}

/** The server takes it as "before nobody": the letter's last rows. */
const beyondAll = 2 ** 31 - 1

export function pageAt(pages: LoadedPage[], letter: string, index: number): LoadedPage | undefined {
  return pages.find(page => page.letter === letter && page.start <= index && index < page.start + page.rows.length)
}

/** The rows `from` up to `to` of the whole list: what to ask for where some are missing, one question a letter. */
export function missingParts({ buckets, page_size }: ContactsSummary, pages: LoadedPage[], from: number, to: number): ContactsQuestion[] {
  let top = 0
  return buckets.flatMap((bucket) => {
    let index = Math.max(0, from - top)
    const end = Math.min(bucket.c, to - top)
    top += bucket.c
    while (index < end) {
      const page = pageAt(pages, bucket.l, index)
      if (!page)
        return [wayTo(index, bucket, pages.filter(({ letter }) => letter === bucket.l), page_size)]
      index = page.start + page.rows.length
    }
    return []
  })
}

/** The server knows rows by who stands beside them, so a distant one is reached step by step, from whichever side is nearer. */
function wayTo(index: number, { l: letter, c: count }: ContactsBucket, pages: LoadedPage[], firstPageSize: number): ContactsQuestion {
  const above = pages.filter(({ start }) => start < index).sort((a, b) => a.start - b.start).at(-1)
  const below = pages.filter(({ start }) => start > index).sort((a, b) => a.start - b.start)[0]
  const start = above ? above.start + above.rows.length : 0
  const end = below ? below.start : count
  if (count > firstPageSize && end - index <= index - start)
    return { letter, end, cursor: `b:${below?.rows[0]?.fuid ?? beyondAll}` }
  return { letter, start, cursor: above ? `a:${above.rows.at(-1)!.fuid}` : 'i' }
}
