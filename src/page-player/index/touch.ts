/** ms that a finger rests for a long press */
export const longPress = 450
/** px that it may move meanwhile */
export const still = 12

const swipeSpeed = 0.5
const swipeShare = 0.35

export interface Touch {
  /** px, negative when the finger moved up */
  distance: number
  /** ms */
  elapsed: number
  /** px of the screen */
  height: number
  /** The long press has had its effect already. */
  pressed: boolean
  /** There are other videos to go to. */
  movable: boolean
}

/** What a touch was, once the finger is lifted. */
export function meaningOf({ distance, elapsed, height, pressed, movable }: Touch): 'tap' | 'press' | 'next' | 'previous' | 'rest' {
  const way = Math.abs(distance)
  if (pressed)
    return 'rest'
  if (elapsed >= longPress && way < still)
    return 'press'
  if (way === 0 || (way < 5 && elapsed < 200))
    return 'tap'
  if (movable && (way / elapsed > swipeSpeed || way / height > swipeShare))
    return distance < 0 ? 'next' : 'previous'
  return 'rest'
}
