import { type LetterGroup, normalizeLetter } from '@/shared/contactsCompact'

export const LETTERS_AZ = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ']
export const LETTER_SHARP = '#'
/** All index letters, in order. */
export const LETTERS_FULL = [...LETTERS_AZ, LETTER_SHARP]

/** The fields of a row that determine its index letter. */
interface Named {
  letter?: string
  remark?: string
  nickname?: string
}

/** Groups rows by index letter. Uses the letter of their group, else their own letter, else their name. */
export function regroupByLetter<Row extends Named>(groups: LetterGroup<Row>[]): LetterGroup<Row>[] {
  const buckets = new Map(LETTERS_FULL.map(letter => [letter, [] as Row[]]))
  for (const { letter, list } of groups) {
    for (const row of list)
      buckets.get(normalizeLetter(letter.trim() || row.letter?.trim() || row.remark || row.nickname))!.push(row)
  }
  return [...buckets].filter(([, list]) => list.length).map(([letter, list]) => ({ letter, list }))
}
