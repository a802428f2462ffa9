import type { Data } from './database'

type Listener<Payload> = (data: Data, payload: Payload) => void

let isAutomation = false

/**
 * An event that other parts of the server react to. Listeners run after the transaction that emitted it has been
 * committed, each in a transaction of its own, so a listener that fails rolls back nothing but its own work.
 */
export class DomainEvent<Payload> {
  private readonly listeners: Listener<Payload>[] = []
  private readonly ignoresAutomation: boolean

  /** With `ignoresAutomation`, only what members do is emitted: two assistants would answer each other without end. */
  constructor({ ignoresAutomation = false } = {}) {
    this.ignoresAutomation = ignoresAutomation
  }

  on(listener: Listener<Payload>) {
    this.listeners.push(listener)
  }

  emit(data: Data, payload: Payload) {
    if (this.ignoresAutomation && isAutomation)
      return
    data.afterCommit(() => this.listeners.forEach(listener => react(() => data.transaction(() => listener(data, payload)))))
  }
}

/** Marks work that no member started, such as a listener's reaction or a scheduled job. */
export function asAutomation<Result>(work: () => Result): Result {
  const before = isAutomation
  isAutomation = true
  try {
    return work()
  }
  finally {
    isAutomation = before
  }
}

function react(work: () => void) {
  try {
    asAutomation(work)
  }
  catch (error) {
    console.warn('A listener of a domain event failed:', error)
  }
}
