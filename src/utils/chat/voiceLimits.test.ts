/*
 * Checks the width and label of voice messages, and the conversion of milliseconds to whole
 * seconds.
 */
import { expect, it } from 'vitest'
import { calcVoiceBubbleWidth, clampVoiceSecondsFromMs, formatVoiceDuration } from './voiceLimits'

// A length of 0 counts as one second. 600 gets the width of the 180-second limit, while its label
// keeps the real length.
it.each([
  [0, 136, '1"'],
  [10, 183, '10"'],
  [60, 269, '1\'00"'],
  [75, undefined, '1\'15"'],
  [600, 380, '10\'00"'],
])('%s s', (seconds, width, text) => {
  expect(formatVoiceDuration(seconds)).toBe(text)
  if (width)
    expect(calcVoiceBubbleWidth(seconds)).toBe(width)
})

it.each([[1999, 1], [-5, 0], ['x', 0], [999_000, 180]])('%s ms are %s s', (ms, seconds) => {
  expect(clampVoiceSecondsFromMs(ms)).toBe(seconds)
})
