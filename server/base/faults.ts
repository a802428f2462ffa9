import { setTimeout as sleep } from 'node:timers/promises'

interface Fault {
  /** milliseconds before the route answers */
  delay?: number
  /** the connection breaks instead of an answer */
  broken?: boolean
  /** the route does its work, but its answer never arrives */
  lost?: boolean
  /** the answer instead of the route's own */
  reply?: unknown
}

/** Troubles that somebody asked for, to see how the app bears them. */
export class Faults {
  private readonly routes = new Map<string, Fault>()
  /** whether the socket answers heartbeats */
  heartbeat = true

  /** Without a fault, the route works again. Routes are named as the app calls them. */
  set(route: string, fault: Fault = {}) {
    if (Object.keys(fault).length)
      this.routes.set(route, fault)
    else
      this.routes.delete(route)
  }

  /** Waits as told, and returns what is to go wrong. */
  async applyTo(route: string): Promise<Fault | undefined> {
    const fault = this.routes.get(route)
    if (fault?.delay)
      await sleep(fault.delay)
    return fault
  }
}
