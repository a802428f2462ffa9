/** ms until a touch counts as a long press */
export const LONG_PRESS = 450
/** px that the finger may move during a long press */
export const MOVE_TOLERANCE = 12

/** px per ms, above which a touch is a swipe */
const SWIPE_SPEED = 0.5
/** part of the screen's height, above which a touch is a swipe */
const SWIPE_SHARE = 0.35

interface Touch {
  /** px, negative when the finger moved up */
  distance: number
  /** ms */
  elapsed: number
  /** px of the screen */
  height: number
  /** The touch was already handled as a long press. */
  pressed: boolean
  /** The member can swipe to other videos. */
  movable: boolean
}

/** Recognises the gesture when the finger is lifted; "rest" means none of them. */
export function gestureOf({ distance, elapsed, height, pressed, movable }: Touch): 'tap' | 'press' | 'next' | 'previous' | 'rest' {
  const way = Math.abs(distance)
  if (pressed)
    return 'rest'
  if (elapsed >= LONG_PRESS && way < MOVE_TOLERANCE)
    return 'press'
  if (way === 0 || (way < 5 && elapsed < 200))
    return 'tap'
  if (movable && (way / elapsed > SWIPE_SPEED || way / height > SWIPE_SHARE))
    return distance < 0 ? 'next' : 'previous'
  return 'rest'
}
