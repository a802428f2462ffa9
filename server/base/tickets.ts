import { randomUUID } from 'node:crypto'

/** Hands out random keys, each of which stands for something for a while. */
export class Tickets<Value> {
  private readonly milliseconds: number
  private readonly issued = new Map<string, { value: Value, until: number }>()

  constructor(milliseconds: number) {
    this.milliseconds = milliseconds
  }

  /** Under a random key, or under one that is known already. */
  issue(value: Value, key: string = randomUUID()): string {
    for (const [key, { until }] of this.issued) {
      if (until > Date.now())
        break
      this.issued.delete(key)
    }
    this.issued.delete(key)
    this.issued.set(key, { value, until: Date.now() + this.milliseconds })
    return key
  }

  look(key: string): Value | undefined {
    const ticket = this.issued.get(key)
    return ticket && ticket.until > Date.now() ? ticket.value : undefined
  }

  /** The last look at it. */
  spend(key: string): Value | undefined {
    const value = this.look(key)
    this.issued.delete(key)
    return value
  }
}
