/** Lengths in px of the picture. */
export interface SliderPuzzle {
  id: string
  picture: string
  piece: string
  width: number
  size: number
  top: number
}
