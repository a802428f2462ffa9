const USUAL = 4
const MOST = 8

export interface PoolOptions {
  /** how many at a time, up to 8 */
  concurrency?: number
  /** after each item, in the order in which they end */
  onProgress?: (done: number, total: number) => void
}

/** Runs a task for each item, some at a time, and gives the outcomes in the order of the items. */
export async function runPool<Item, Outcome>(items: Item[], task: (item: Item) => Promise<Outcome>, { concurrency, onProgress }: PoolOptions = {}): Promise<Outcome[]> {
  const outcomes: Outcome[] = []
  let next = 0
  let done = 0

  async function work() {
    while (next < items.length) {
      const at = next++
      outcomes[at] = await task(items[at]!)
      onProgress?.(++done, items.length)
    }
  }

  const workers = Math.min(MOST, Math.max(1, concurrency || USUAL), items.length)
  await Promise.all(Array.from({ length: workers }, work))
  return outcomes
}
