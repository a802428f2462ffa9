import { randomUUID } from 'node:crypto'

/** Issues random tokens, each of which stands for a value until it expires. */
export class ExpiringTokens<Value> {
  private readonly lifetime: number
  private readonly tokens = new Map<string, { value: Value, until: number }>()

  constructor(milliseconds: number) {
    this.lifetime = milliseconds
  }

  /** Returns the token. A given `key` is used as it is, and replaces its earlier value. */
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

  /** Returns the value and makes the token invalid. */
  redeem(key: string): Value | undefined {
    const value = this.peek(key)
    this.tokens.delete(key)
    return value
  }
}
