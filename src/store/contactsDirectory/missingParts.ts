import type { ContactRow, LetterGroup } from '@/core/contactsCompact'

/** A letter with all of its places; where nobody stands, the row isn't there yet. */
export type SparseGroup = LetterGroup<ContactRow | undefined>

/** A part of a letter to ask for: its first row has the place `start`, or its last one the place before `end`. */
export interface MissingPart {
  letter: string
  /** "i" for the letter's first rows, "a:7" for those after friend 7, "b:7" for those before */
  cursor: string
  start?: number
  end?: number
}

/** Nobody has a higher uid, so the server gives the letter's last rows. */
const beyondAll = 2 ** 31 - 1

/** What to ask for so that the rows from one place of the whole list up to another are there, one part for each letter. */
export function missingParts(groups: SparseGroup[], from: number, to: number, firstPageSize: number): MissingPart[] {
  let top = 0
  return groups.flatMap(({ letter, list }) => {
    const start = Math.max(0, from - top)
    const hole = list.slice(start, Math.max(0, to - top)).findIndex(row => !row)
    top += list.length
    return hole < 0 ? [] : wayTo(start + hole, letter, list, firstPageSize)
  })
}

/** The server knows rows by who stands beside them, so a distant one is reached step by step, from whichever side is nearer. */
function wayTo(place: number, letter: string, list: SparseGroup['list'], firstPageSize: number): MissingPart {
  const above = list.findLastIndex((row, other) => row && other < place)
  const next = list.findIndex((row, other) => row && other > place)
  const end = next < 0 ? list.length : next
  if (list.length > firstPageSize && end - place < place - above)
    return { letter, end, cursor: `b:${list[next]?.fuid ?? beyondAll}` }
  return { letter, start: above + 1, cursor: above < 0 ? 'i' : `a:${list[above]!.fuid}` }
}
