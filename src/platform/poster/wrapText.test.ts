/*
 * Checks line breaking with a simple width rule instead of a font, so the expected lines are the
 * same everywhere.
 */
import { expect, it } from 'vitest'
import { wrapText } from './wrapText'

/**
 * "遥远…" measures 2 + 2 + 2 = 6 and just fits a room of 6.
 */
const measure = (text: string) => [...text].reduce((width, letter) => width + (letter > '~' ? 2 : 1), 0)

it.each([
  ['short', 10, 1, ['short']],
  ['one two three', 8, 3, ['one two', 'three']],
  ['遥远的地方', 4, 3, ['遥远', '的地', '方']],
  ['遥远，地方', 4, 3, ['遥', '远，', '地方']],
  ['遥远的地方', 6, 1, ['遥远…']],
  ['abcdefgh', 3, 3, ['abc', 'def', 'gh']],
  ['第一行\n第二行', 20, 2, ['第一行', '第二行']],
  ['第一行\n第二行', 20, 1, ['第一行第二行…']],
  ['', 5, 1, ['']],
])('breaks %j into lines of %i', (text, room, most, lines) => {
  expect(wrapText(text, room, most, measure)).toEqual(lines)
})
