const DEFAULT_CONCURRENCY = 4
const MAX_CONCURRENCY = 8

export interface PoolOptions {
  /** number of parallel tasks, up to 8 */
  concurrency?: number
  /** called after each finished task */
  onProgress?: (done: number, total: number) => void
}

/** Runs a task for each item with limited concurrency. Resolves with the results in the order of the items. */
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

  const workers = Math.min(MAX_CONCURRENCY, Math.max(1, concurrency || DEFAULT_CONCURRENCY), items.length)
  await Promise.all(Array.from({ length: workers }, work))
  return outcomes
}
