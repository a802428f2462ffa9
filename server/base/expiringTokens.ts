import { randomUUID } from 'node:crypto'

/** Hands out random keys, each of which stands for something for a while. */
export class ExpiringTokens<Value> {
  private readonly lifetime: number
  private readonly tokens = new Map<string, { value: Value, until: number }>()

  constructor(milliseconds: number) {
    this.lifetime = milliseconds
  }

  /** Under a random key, or under one that is known already. */
  issue(value: Value, key: string = randomUUID()): string {
    for (const [key, { until }] of this.tokens) {
      if (until > Date.now())
        break
      this.tokens.delete(key)
    }
    this.tokens.delete(key)
    this.tokens.set(key, { value, until: Date.now() + this.lifetime })
    return key
  }

  peek(key: string): Value | undefined {
    const ticket = this.tokens.get(key)
    return ticket && ticket.until > Date.now() ? ticket.value : undefined
  }

  /** The last look at it. */
  redeem(key: string): Value | undefined {
    const value = this.peek(key)
    this.tokens.delete(key)
    return value
  }
}
