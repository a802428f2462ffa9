/** Runs asynchronous work with the same key one after another; other keys don't wait for it. */
export class KeyedQueue {
  private readonly last = new Map<string, Promise<unknown>>()

  run<Result>(key: string, work: () => Promise<Result>): Promise<Result> {
    const result = (this.last.get(key) ?? Promise.resolve()).then(work)
    const end = result.catch(() => {}).then(() => {
      if (this.last.get(key) === end)
        this.last.delete(key)
    })
    this.last.set(key, end)
    return result
  }
}
