import { type LetterGroup, normalizeLetter } from '@/shared/contactsCompact'

export const LETTERS_AZ = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ']
export const LETTER_SHARP = '#'
/** What a bar of letters shows. */
export const LETTERS_FULL = [...LETTERS_AZ, LETTER_SHARP]

/** Of rows that lists of friends are made of. */
interface Named {
  letter?: string
  remark?: string
  nickname?: string
}

/** Files rows under "A" to "Z" and "#": by their group's letter, else by their own, else by their name. */
export function regroupByLetter<Row extends Named>(groups: LetterGroup<Row>[]): LetterGroup<Row>[] {
  const buckets = new Map(LETTERS_FULL.map(letter => [letter, [] as Row[]]))
  for (const { letter, list } of groups) {
    for (const row of list)
      buckets.get(normalizeLetter(letter.trim() || row.letter?.trim() || row.remark || row.nickname))!.push(row)
  }
  return [...buckets].filter(([, list]) => list.length).map(([letter, list]) => ({ letter, list }))
}
