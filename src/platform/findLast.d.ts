// The app is typed with ES2022, since its oldest browsers lack most of what came later. These two they have.
interface ReadonlyArray<T> {
  findLast(matches: (value: T, index: number) => unknown): T | undefined
  findLastIndex(matches: (value: T, index: number) => unknown): number
}

interface Array<T> {
  findLast(matches: (value: T, index: number) => unknown): T | undefined
  findLastIndex(matches: (value: T, index: number) => unknown): number
}
