import { LETTERS_FULL } from '@/utils/members/contactLetters'

/** The letters of the index bar, in order. */
export const CONTACT_VIRTUAL_LETTERS = LETTERS_FULL

/** All letters with their number of contacts. Letters without contacts are disabled. */
export function buildContactLetterRail(buckets: { l: string, c: number }[]) {
  const filled = buckets.filter(({ c }) => Number.isSafeInteger(Number(c)) && Number(c) > 0)
  const counts = new Map(filled.map(({ l, c }) => [l.trim().toUpperCase(), Number(c)]))
  return CONTACT_VIRTUAL_LETTERS.map((letter, index) => ({ letter, index, count: counts.get(letter) ?? 0, disabled: !counts.has(letter) }))
}

/** The index of the item under the finger; -1 while the bar has no height. */
export function contactRailIndexFromY(touchY: number, railTop: number, railHeight: number, itemCount: number): number {
  const index = Math.floor((touchY - railTop) / railHeight * itemCount)
  return railHeight > 0 ? Math.min(itemCount - 1, Math.max(0, index)) : -1
}
