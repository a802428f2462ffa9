/** The same numbers below each limit at every start, so that sample data is always the same. */
export function seededRandom(seed: number) {
  let state = seed
  return (limit: number) => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7FFFFFFF
    return Math.floor(state / 0x80000000 * limit)
  }
}

export type SeededRandom = ReturnType<typeof seededRandom>
