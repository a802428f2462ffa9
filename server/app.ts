import type { Server as HttpServer } from 'node:http'
import type { HttpBindings } from '@hono/node-server'
import type { Context } from 'hono'
import { Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { compress } from 'hono/compress'
import { cors } from 'hono/cors'
import { withStoredOrigin, originOf, clientAddressOf, withRequestOrigin } from './base/addresses'
import type { Data } from './base/database'
import { errorMessageFor } from './base/errors'
import { Faults } from './base/faults'
import { IdempotentReplies } from './base/idempotentReplies'
import type { Server } from './base/services'
import { Services } from './base/services'
import { attachSocket } from './chat/socket'
import { openData } from './data'
import type { Member } from './data/members'
import { developmentRoutes } from './development'
import { mapService } from './map/service'
import { runForMember } from './members/teenagerMode'
import { Payments } from './money/payments'
import { ticketGrantRoutes } from './money/ticketGrants'
import { webPayments } from './money/webPayments'
import { routes } from './routes'
import type { Call, Handler } from './routing'
import { Refusal, routeName } from './routing'
import { findSession, memberOf } from './signIn/sessions'
import { Dialect } from './site/dialect'
import { securityHeaders, serveFiles } from './site/files'
import { discardBody, discardFiles, isForm, MAX_FORM_BYTES, receiveForm } from './site/forms'
import { checkRateLimit } from './site/rateLimits'

export interface OrvaneServer extends Server {
  fetch: (request: Request, env?: unknown) => Response | Promise<Response>
  attach: (http: HttpServer) => void
}

interface Options {
  /** where data and uploads are stored; without a folder they are lost when the process ends */
  folder?: string
  /** the folder of the built app, if this server serves it too */
  dist?: string
  /** simulates outside services, such as payment apps and the map */
  development?: boolean
  /** adds the tools for manual tests to these; they act for any member without a password */
  tools?: boolean
}

const MEGABYTE = 1024 * 1024
/** characters; the longest texts are lists of uids and a member's whole course */
const MAX_TEXT_LENGTH = { visitor: 200_000, member: 1_000_000 }

/** The limit for JSON bodies. Forms, which upload files, have their own in site/forms.ts. */
const shortBody = bodyLimit({
  maxSize: 2 * MEGABYTE,
  async onError(c) {
    await discardBody(c.req.raw)
    return c.json(new Refusal('内容过长').toReply(), 413)
  },
})

type ApiContext = Context<{ Bindings: Partial<HttpBindings> }>

/** Routes that also work with a session that has ended. */
const publicRoutes = /^(?:appconfig|navigation|advs|auth|auth\/.*|member\/logout)$/

const AsyncFunction = (async () => {}).constructor

const isTooLong = (value: unknown, most: number): boolean => typeof value === 'string'
  ? value.length > most
  : typeof value === 'object' && value !== null && Object.values(value).some(part => isTooLong(part, most))

async function readParams(request: Request, uploads: string, member?: Member): Promise<Record<string, unknown>> {
  const origin = originOf(request)
  if (request.method === 'GET')
    return Object.fromEntries([...new URL(request.url).searchParams].map(([name, value]) => [name, withStoredOrigin(value, origin)]))
  // Only members upload videos. A visitor who registers needs no more than a profile picture.
  if (isForm(request))
    return receiveForm(request, uploads, member ? MAX_FORM_BYTES : 2 * MEGABYTE)
  const body: unknown = JSON.parse(withStoredOrigin(await request.text(), origin) || '{}')
  if (!body || typeof body !== 'object')
    throw new Refusal('参数错误')
  if (isTooLong(body, member ? MAX_TEXT_LENGTH.member : MAX_TEXT_LENGTH.visitor))
    throw new Refusal('内容过长')
  return body as Record<string, unknown>
}

function identify(data: Data, request: Request, route: string) {
  const token = request.headers.get('x-auth-token')
  if (!token)
    return undefined
  const session = findSession(data, { token, sessionId: request.headers.get('x-session-id') ?? '' })
  const member = memberOf(data, session)
  if (publicRoutes.test(route))
    return member
  if (!member)
    throw new Refusal(session?.ended || '登录已失效，请重新登录', { error_code: 'SESSION_INVALIDATED' })
  return member
}

/** Turns refusals and errors into replies. */
async function replyOf(route: string, work: () => unknown): Promise<unknown> {
  try {
    const reply = await work()
    return reply instanceof Refusal ? reply.toReply() : reply
  }
  catch (error) {
    if (error instanceof Refusal)
      return error.toReply()
    console.error(`Route "${route}" failed`, error)
    return { message: errorMessageFor(error), type: 'error' }
  }
}

function answerRequest(server: OrvaneServer, request: Request, address: string, route: string): Promise<unknown> {
  const { data, use } = server
  const handler: Handler | undefined = routes.get(route)
  const method = request.method === 'GET' ? 'GET' : 'POST'

  /** Checks the session and the rate limit before it reads the body. */
  async function receive() {
    const sender = identify(data, request, route)
    checkRateLimit(use, route, sender, address)
    return readParams(request, data.uploads, sender)
  }

  function callOf(params: Record<string, unknown>): Call {
    const member = identify(data, request, route)
    if (!handler) {
      console.warn(`There is no route "${route}"`)
      throw new Refusal('该功能暂未开放')
    }
    return { params, member, method, data, use, request, address }
  }

  async function handle(params: Record<string, unknown>): Promise<unknown> {
    const isQuick = !(handler instanceof AsyncFunction)
    const run = (call: Call) => runForMember(call.member?.uid, () => handler!(call))
    const reply = await data.whenFree(() => {
      const call = callOf(params)
      return isQuick ? run(call) : call
    }, method === 'GET')
    return isQuick ? reply : run(reply as Call)
  }

  return replyOf(route, async () => {
    const params = await receive().then(params => use(Dialect).adjustParams(params), async (refusal: unknown) => {
      await discardBody(request)
      throw refusal
    })
    try {
      return await use(IdempotentReplies).once(request, address, route, params.requestid, () => replyOf(route, () => handle(params)))
    }
    finally {
      await discardFiles(params)
    }
  })
}

export function createApp(options: Options = {}): OrvaneServer {
  const app = new Hono<{ Bindings: Partial<HttpBindings> }>()
  const data = openData(options.folder)
  const { use } = new Services()
  const server: OrvaneServer = {
    data,
    use,
    fetch: (request, env) => app.fetch(request, env as Partial<HttpBindings>),
    attach: http => attachSocket(http, server),
  }

  async function callRoute(c: ApiContext, name = c.req.query('r') ?? '') {
    const route = routeName(name)
    if (!use(Dialect).supports('routes', route))
      return c.html('<h1>404 Not Found</h1>', 404)
    const fault = await use(Faults).applyTo(route)
    const reply = fault?.reply ?? (fault?.broken ? undefined : await answerRequest(server, c.req.raw, clientAddressOf(c.req.raw, c.env?.incoming?.socket.remoteAddress), route))
    if (fault?.broken || fault?.lost) {
      const socket = c.env?.incoming?.socket
      // Without the first bytes of a reply the browser would send the request again, and the app would never see the loss.
      if (fault.lost && socket)
        await new Promise(written => socket.write('HTTP/1.1 200 OK\r\ncontent-length: 1\r\n\r\n', written))
      socket?.destroy()
      return c.body(null)
    }
    const body = withRequestOrigin(use(Dialect).stringify(reply, route), originOf(c.req.raw))
    return c.body(body, 200, { 'content-type': 'application/json; charset=utf-8', 'content-length': String(Buffer.byteLength(body)) })
  }

  // Sessions are sent in headers, not in cookies, so pages of other origins can't act for a member.
  const anyOrigin = cors({ origin: '*' })
  app.use('/*', securityHeaders)
  app.use('/api/*', (c, next) => {
    c.header('cache-control', 'no-store')
    return next()
  })
  app.use('/api/*', anyOrigin, compress(), (c, next) => isForm(c.req.raw) ? next() : shortBody(c, next))
  app.use('/addons/*', anyOrigin)
  app.use('/attachment/*', anyOrigin)
  app.get('/api/m/velmora', c => callRoute(c))
  app.post('/api/m/velmora', c => callRoute(c))
  // Content modules are called by path instead of the parameter "r".
  app.get('/api/server/:module/:action', c => callRoute(c, `${c.req.param('module')}/${c.req.param('action')}`))
  if (options.development) {
    use(Payments).channels = ['wxpay', 'alipay', 'bankcard']
    app.route('/development', developmentRoutes(server, options.tools))
    app.route('/ws', mapService())
    app.route('/app/m/velmora/unipay', webPayments(server))
  }
  app.route('/api/velmora-ext/redpacket-grant', ticketGrantRoutes(data))
  serveFiles(app, data.uploads, options.dist)
  return server
}
