import { and, desc, eq, gt, lt, lte, sql } from 'drizzle-orm'
import type { Data } from './database'
import { waitingEvents } from './waitingEvents'

export interface SocketEvent {
  type: string
  [field: string]: unknown
}

/** One open socket of a member. */
export interface Connection {
  uid: number
  /** the session's token as the database stores it */
  session: string
  /** an event with an id is sent again until the phone acknowledges it */
  send: (event: SocketEvent, id?: number) => void
  close: () => void
}

const MAX_EVENTS = 200
const LIFETIME = 10 * 60_000
const CLEANUP_INTERVAL = 100

/**
 * Events for the members' phones. Each one is kept until the phone acknowledges it, and sent again after the next
 * handshake. Events of a transaction are sent after its commit.
 */
export class Outbox {
  readonly connections = new Set<Connection>()
  private readonly data: Data
  /**
   * Starts with the time, so that ids also grow over restarts: phones ignore an event with a lower id as one that they
   * already have.
   */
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

  /** Adds a connection after its handshake, and sends it the waiting events. */
  connect(connection: Connection) {
    this.connections.add(connection)
    const isFresh = and(eq(waitingEvents.uid, connection.uid), gt(waitingEvents.at, Date.now() - LIFETIME))
    const newest = this.data.db.select().from(waitingEvents).where(isFresh).orderBy(desc(waitingEvents.id)).limit(MAX_EVENTS).all()
    for (const { event, id } of newest.reverse())
      connection.send(event, id)
  }

  /** Sockets deliver in order, so an acknowledgement covers all earlier events too. */
  acknowledge(uid: number, id: number) {
    void this.data.inBackground('An acknowledgement', () => {
      this.data.db.delete(waitingEvents).where(and(eq(waitingEvents.uid, uid), lte(waitingEvents.id, id))).run()
    })
  }

  /** Removes waiting events of a type. */
  withdraw(uid: number, type: string) {
    this.data.db.delete(waitingEvents).where(and(eq(waitingEvents.uid, uid), sql`${waitingEvents.event} ->> 'type' = ${type}`)).run()
  }

  clear(uid: number) {
    this.data.remove(waitingEvents, { uid })
  }

  /** Uids; a member with several connections is there several times. */
  onlineUids() {
    return [...this.connections].map(({ uid }) => uid)
  }

  isOnline(uid: number) {
    return this.connectionsOf(uid).length > 0
  }

  /** Closes the sockets of a session that has ended. The optional last event tells the phone why. */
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
