/*
 * Holds a WebSocket open to each phone and delivers the outbox's events over it. attachSocket
 * accepts the upgrade and passes the socket to serveSocket, whose closure keeps the state of that
 * one phone: its connection, a liveness flag and the time of its last typing notice. Until
 * handshake has set the connection, handleFrame drops every frame but User/Connect. From then on
 * the outbox pushes events through the connection's send, while incoming frames acknowledge events
 * or go on to relay. When the socket closes, its timers stop and the connection leaves the outbox.
 */
import type { Server as HttpServer, IncomingMessage } from 'node:http'
import type { WebSocket } from 'ws'
import { WebSocketServer } from 'ws'
import { originOf, withRequestOrigin } from '../base/addresses'
import type { Data } from '../base/database'
import { logErrors } from '../base/errors'
import { Faults } from '../base/faults'
import type { Connection, SocketEvent } from '../base/outbox'
import type { Server } from '../base/services'
import { privateChatKey } from '../data/conversationKeys'
import { participants } from '../data/conversations'
import { members } from '../data/members'
import { findFriendship, hasBlocked } from '../data/relations'
import { text, whole } from '../routing'
import { memberOf, sessionOfSignature } from '../signIn/sessions'
import { Dialect } from '../site/dialect'
import { hangUpIfGone, relayCallSignal } from './calls'

const HANDSHAKE_MILLISECONDS = 5000
const PING_MILLISECONDS = 30_000
const TYPING_MILLISECONDS = 1000

/** A phone doesn't reconnect after this close code. The reply to its next request contains the reason. */
const NORMAL_CLOSE = 1000
const POLICY_CLOSE = 1008

/**
 * What a phone sends, unchecked: parse only casts to this type, so each field has to be compared
 * or converted before use. Data belongs to the handshake and data to relayed messages.
 */
interface Frame {
  Method?: unknown
  Message?: unknown
  fromId?: unknown
  Data?: { UserId?: unknown }
  data?: { userIds?: unknown }
}

/**
 * Gives undefined for malformed JSON and also for JSON that isn't an object, such as 5 or null.
 * Arrays pass, and nothing checks that the value fits T.
 */
function parse<T>(text: string): T | undefined {
  try {
    const value: unknown = JSON.parse(text)
    return value && typeof value === 'object' ? value as T : undefined
  }
  catch {
    return undefined
  }
}

function originOfUpgrade(request: IncomingMessage): string {
  const proxied = request.headers['x-forwarded-proto']
  const headers = new Headers(typeof proxied === 'string' ? { 'x-forwarded-proto': proxied } : {})
  return originOf({ url: `http://${request.headers.host}`, headers })
}

/** Typing notices go only to friends and to members with whom there is a conversation already. */
const mayNotifyTyping = (data: Data, from: number, peer: number) => !hasBlocked(data, peer, from)
  && (findFriendship(data, peer, from) ?? data.find(participants, { key: privateChatKey(from, peer), uid: peer })) !== undefined

/** Serves one phone until its socket closes. */
function serveSocket(socket: WebSocket, origin: string, server: Server) {
  const { data } = server
  const dialect = server.use(Dialect)
  let connection: Connection | undefined
  let alive = true
  let lastTyping = 0

  const send = (frame: unknown) => socket.send(withRequestOrigin(JSON.stringify(frame), origin))

  function handshake(frame: Frame) {
    const session = sessionOfSignature(data, text(frame.fromId))
    // The claimed UserId must equal the session's own uid, so a signature can't serve under
    // another member's number.
    if (!memberOf(data, session) || session?.uid !== whole(frame.Data?.UserId))
      return socket.close(NORMAL_CLOSE, 'signature')
    // Numbered events carry their id, and the phone confirms them with Message/Received. In the
    // strict dialect no id goes out, so send acknowledges each event itself, even one that the
    // dialect doesn't support and that was therefore skipped.
    const numbered = !dialect.has('strict')
    connection = {
      uid: session.uid,
      session: session.token,
      send(event, id) {
        if (dialect.supports('events', event.type))
          send({ method: 'message', type: 0, ...numbered && { id }, data: { message: dialect.stringify(event) } })
        if (!numbered && id)
          data.outbox.acknowledge(session.uid, id)
      },
      close: () => socket.close(NORMAL_CLOSE, 'session'),
    }
    // This reply goes out before the outbox knows the connection, so the phone reads it ahead of
    // any event.
    send({ method: 'User/Connect', type: 1, ...numbered && { numbered }, data: {} })
    data.outbox.connect(connection)
  }

  /**
   * Relays typing notices and call signals between phones. The server fills in the sender, so that nobody can forge it.
   */
  function relay(from: number, frame: Frame) {
    // The message is JSON text inside the JSON frame, so it needs a second parse.
    const event = parse<SocketEvent>(text(frame.Message))
    const aliases = frame.data?.userIds
    const alias = Array.isArray(aliases) && text(aliases[0])
    const peer = alias ? data.find(members, { alias }) : undefined
    if (!event || !peer)
      return
    if (event.type === 'trtc')
      return relayCallSignal(data, from, peer.uid, event)
    // The interval belongs to the socket, not to the peer: after a notice to one member, a notice
    // to another within the same second is dropped too. A notice that isn't permitted doesn't
    // start the interval.
    if (event.type === 'Typing' && Date.now() - lastTyping > TYPING_MILLISECONDS && mayNotifyTyping(data, from, peer.uid)) {
      lastTyping = Date.now()
      data.signal(peer.uid, { type: 'Typing', chatid: from, dialogtype: 'normal', title: '对方正在输入中...' })
    }
  }

  const handshakeTimer = setTimeout(() => connection || socket.close(POLICY_CLOSE, 'handshake'), HANDSHAKE_MILLISECONDS)
  // Each round clears the flag and pings, and the pong sets it again. A phone that falls silent is
  // thus cut off after 30 to 60 seconds. It is terminated because a closing handshake would wait
  // for an answer.
  const ping = setInterval(() => {
    if (!alive)
      return socket.terminate()
    alive = false
    socket.ping()
  }, PING_MILLISECONDS)

  function handleFrame(frame: Frame) {
    if (!connection)
      return frame.Method === 'User/Connect' ? handshake(frame) : undefined
    if (frame.Method === 'Message/Heartbeat' && server.use(Faults).heartbeat)
      send({ method: 'Message/Heartbeat', type: 0, data: {} })
    // A browser answers pings even for a suspended app, so only the app's own confirmation counts as delivery.
    if (frame.Method === 'Message/Received')
      data.outbox.acknowledge(connection.uid, whole(frame.Message))
    if (frame.Method === 'Message/SendToUsers')
      relay(connection.uid, frame)
  }

  socket.on('message', message => logErrors('Handling a socket frame', () => handleFrame(parse<Frame>(message.toString()) ?? {})))
  socket.on('pong', () => alive = true)
  // Without a listener, Node would throw the socket's error as an uncaught exception.
  socket.on('error', () => socket.terminate())
  socket.on('close', () => {
    clearTimeout(handshakeTimer)
    clearInterval(ping)
    if (connection) {
      // The connection goes first, so that hangUpIfGone no longer finds it in the outbox.
      data.outbox.connections.delete(connection)
      hangUpIfGone(data, connection.uid)
    }
  })
}

/** Accepts sockets at /socket. Upgrades of other paths are left to other listeners, or closed if there are none. */
export function attachSocket(http: HttpServer, server: Server) {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 64 * 1024 })
  http.on('upgrade', (request, stream, head) => {
    // The query is cut off, so /socket?a=1 matches too. A Host header that makes no valid URL
    // fails here, before originOfUpgrade builds an address from it.
    if (request.url?.split('?')[0] === '/socket' && URL.canParse(`http://${request.headers.host}`))
      sockets.handleUpgrade(request, stream, head, socket => serveSocket(socket, originOfUpgrade(request), server))
    else if (http.listenerCount('upgrade') === 1)
      stream.destroy()
  })
}
