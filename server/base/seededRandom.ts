/**
 * Returns a function that gives whole numbers from 0 up to a limit. The sequence is the same at every start, and so is
 * the sample data.
 */
export function seededRandom(seed: number) {
  let state = seed
  return (limit: number) => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7FFFFFFF
    return Math.floor(state / 0x80000000 * limit)
  }
}

export type SeededRandom = ReturnType<typeof seededRandom>
