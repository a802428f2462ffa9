import type { Data } from './database'
import { and, desc, eq, gt, lt, lte, sql } from 'drizzle-orm'
import { waitingEvents } from './waitingEvents'

export interface SocketEvent {
  type: string
  [field: string]: unknown
}

/** One open socket of a member. */
export interface Connection {
  uid: number
  /** the session it belongs to */
  session: string
  /** without an id, nobody waits for the receipt */
  send: (event: SocketEvent, id?: number) => void
  close: () => void
}

const MAX_EVENTS = 200
const LIFETIME = 10 * 60_000
const CLEANUP_INTERVAL = 100

/**
 * Events on their way to the members. Each one waits until a socket confirms it, so that a phone that lost its
 * network without a word gets it after the next handshake. What belongs to a transaction leaves after its commit.
 */
export class Outbox {
  readonly connections = new Set<Connection>()
  private readonly data: Data
  /** Grows over restarts too: phones take a lower id for a message that they have. */
  private lastId = Date.now()

  constructor(data: Data) {
    this.data = data
  }

  push(uid: number, event: SocketEvent) {
    const id = ++this.lastId
    this.data.transaction(() => {
      this.data.add(waitingEvents, { id, uid, event, at: Date.now() })
      if (id % CLEANUP_INTERVAL === 0)
        this.data.db.delete(waitingEvents).where(lt(waitingEvents.at, Date.now() - LIFETIME)).run()
      this.deliver(uid, event, id)
    })
  }

  signal(uid: number, event: SocketEvent) {
    this.deliver(uid, event)
  }

  /** The handshake is done: what waited goes out. */
  connect(connection: Connection) {
    this.connections.add(connection)
    const isFresh = and(eq(waitingEvents.uid, connection.uid), gt(waitingEvents.at, Date.now() - LIFETIME))
    const newest = this.data.db.select().from(waitingEvents).where(isFresh).orderBy(desc(waitingEvents.id)).limit(MAX_EVENTS).all()
    for (const { event, id } of newest.reverse())
      connection.send(event, id)
  }

  /** A socket delivers in order, so one receipt covers everything before it. */
  acknowledge(uid: number, id: number) {
    void this.data.inBackground('A receipt', () => {
      this.data.db.delete(waitingEvents).where(and(eq(waitingEvents.uid, uid), lte(waitingEvents.id, id))).run()
    })
  }

  /** Takes back what the member's phone has not confirmed. */
  withdraw(uid: number, type: string) {
    this.data.db.delete(waitingEvents).where(and(eq(waitingEvents.uid, uid), sql`${waitingEvents.event} ->> 'type' = ${type}`)).run()
  }

  clear(uid: number) {
    this.data.remove(waitingEvents, { uid })
  }

  /** Uids, some of them more than once. */
  onlineUids() {
    return [...this.connections].map(({ uid }) => uid)
  }

  isOnline(uid: number) {
    return this.connectionsOf(uid).length > 0
  }

  /** Closes the sockets of a session that has ended, with a last word to a phone that doesn't know it yet. */
  endSession(session: string, farewell?: SocketEvent) {
    this.data.afterCommit(() => {
      for (const connection of [...this.connections].filter(connection => connection.session === session)) {
        this.connections.delete(connection)
        if (farewell)
          connection.send(farewell)
        connection.close()
      }
    })
  }

  private deliver(uid: number, event: SocketEvent, id?: number) {
    this.data.afterCommit(() => this.connectionsOf(uid).forEach(connection => connection.send(event, id)))
  }

  private connectionsOf(uid: number) {
    return [...this.connections].filter(connection => connection.uid === uid)
  }
}
