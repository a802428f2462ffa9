/** Lets asynchronous work about the same thing be done one after another. */
export class Turns {
  private readonly last = new Map<string, Promise<unknown>>()

  take<Result>(key: string, work: () => Promise<Result>): Promise<Result> {
    const turn = (this.last.get(key) ?? Promise.resolve()).then(work)
    const end = turn.catch(() => {}).then(() => {
      if (this.last.get(key) === end)
        this.last.delete(key)
    })
    this.last.set(key, end)
    return turn
  }
}
