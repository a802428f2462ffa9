/*
 * Turns the lengths of voice messages into whole seconds, bubble widths and labels. Width and
 * label read a length in the same way, with a minimum of one second, but only the width stops
 * growing at the limit.
 */
import { twoDigits } from '@/shared/timeText'

export const VOICE_MAX_SEC = 180
const VOICE_BUBBLE_MIN_RPX = 136
const VOICE_BUBBLE_MAX_RPX = 380
/** An exponent below 1: the width grows faster for short messages than for long ones. */
const VOICE_BUBBLE_CURVE = 0.55

export function clampVoiceSecondsFromMs(ms: unknown): number {
  const length = Number(ms)
  // Rounds down, so 1999 ms are 1 s. NaN fails the comparison and gives 0, as negative lengths do.
  return length > 0 && Number.isFinite(length) ? Math.min(Math.floor(length / 1000), VOICE_MAX_SEC) : 0
}

function wholeSeconds(seconds: unknown): number {
  // NaN and 0 become 1 through the fallback, negative numbers through the maximum.
  return Math.max(Number.parseInt(String(seconds), 10) || 1, 1)
}

/** In layout units. */
export function calcVoiceBubbleWidth(seconds: unknown): number {
  // Runs from 0 at 1 s to 1 at 180 s. For 10 s it is 9/179, about 0.05; the curve raises that to
  // about 0.19, and 136 + 244 × 0.193 gives 183.
  const share = (Math.min(wholeSeconds(seconds), VOICE_MAX_SEC) - 1) / (VOICE_MAX_SEC - 1)
  return Math.round(VOICE_BUBBLE_MIN_RPX + (VOICE_BUBBLE_MAX_RPX - VOICE_BUBBLE_MIN_RPX) * share ** VOICE_BUBBLE_CURVE)
}

/** For example 8" or 1'15". */
export function formatVoiceDuration(seconds: unknown): string {
  const length = wholeSeconds(seconds)
  if (length < 60)
    return `${length}"`
  return `${Math.floor(length / 60)}'${twoDigits(length % 60)}"`
}
