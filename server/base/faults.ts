import { setTimeout as sleep } from 'node:timers/promises'

interface Fault {
  /** milliseconds that the reply is delayed by */
  delay?: number
  /** the connection breaks before the route runs */
  broken?: boolean
  /** the route runs, but the connection breaks during the reply */
  lost?: boolean
  /** replaces the route's own reply */
  reply?: unknown
}

/** Simulated faults of routes, set through /development/fault to test how the app handles them. */
export class Faults {
  private readonly routes = new Map<string, Fault>()
  /** whether the socket answers heartbeats */
  heartbeat = true

  /** Without a fault, the route works normally again. */
  set(route: string, fault: Fault = {}) {
    if (Object.keys(fault).length)
      this.routes.set(route, fault)
    else
      this.routes.delete(route)
  }

  /** Waits for the route's delay and returns its fault, if it has one. */
  async applyTo(route: string): Promise<Fault | undefined> {
    const fault = this.routes.get(route)
    if (fault?.delay)
      await sleep(fault.delay)
    return fault
  }
}
