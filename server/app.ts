import type { Server as HttpServer } from 'node:http'
import type { HttpBindings } from '@hono/node-server'
import type { Context } from 'hono'
import type { Data } from './data'
import type { Call } from './routing'
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { cors } from 'hono/cors'
import { fromReader, originOf, toReader } from './addresses'
import { Adverts } from './adverts'
import { Codes } from './codes'
import { createData } from './data'
import { developmentRoutes, Faults } from './development'
import { keepOnDisk, loadRecords } from './disk'
import { serveFiles } from './files'
import { Payments } from './payments'
import { Providers } from './providers'
import { routes } from './routes'
import { Refusal } from './routing'
import { findSession, memberOf } from './sessions'
import { SliderChecks } from './slider/checks'
import { attachSocket } from './socket'

export interface OrvaneServer {
  fetch: (request: Request, env?: unknown) => Response | Promise<Response>
  attach: (http: HttpServer) => void
  data: Data
  adverts: Adverts
  codes: Codes
  sliders: SliderChecks
  payments: Payments
  providers: Providers
  faults: Faults
  /** where uploaded files are kept */
  uploads: string
  /** The data may have changed. */
  touch: () => void
  /** Writes what isn't written yet. */
  flush: () => void
}

interface Options {
  /** keeps data and uploads over a restart; without it they end with the process */
  folder?: string
  /** the built app, when this server serves it too */
  dist?: string
  /** the routes for trying faults */
  development?: boolean
}

type ApiContext = Context<{ Bindings: Partial<HttpBindings> }>

const MEGABYTE = 1024 * 1024

/** Routes that somebody whose session has ended still needs. */
const openToEverybody = /^(?:appconfig|navigation|advs|auth|auth\..*|member\.logout)$/

async function readParams(request: Request, origin: string): Promise<Record<string, unknown>> {
  const query = Object.fromEntries([...new URL(request.url).searchParams].map(([name, value]) => [name, fromReader(value, origin)]))
  if (request.method === 'GET')
    return query
  if (request.headers.get('content-type')?.startsWith('multipart/form-data'))
    return Object.fromEntries(await request.formData())
  const body: unknown = JSON.parse(fromReader(await request.text(), origin) || '{}')
  if (!body || typeof body !== 'object')
    throw new Refusal('参数错误')
  return body as Record<string, unknown>
}

function identify(data: Data, request: Request, route: string) {
  const token = request.headers.get('x-auth-token')
  if (!token)
    return undefined
  const session = findSession(data, { token, sessionId: request.headers.get('x-session-id') ?? '' })
  const member = memberOf(data, session)
  if (openToEverybody.test(route))
    return member
  if (!member)
    throw new Refusal(session?.ended ?? '登录已失效，请重新登录', { error_code: 'SESSION_INVALIDATED' })
  return member
}

async function answer(server: OrvaneServer, request: Request, route: string): Promise<unknown> {
  try {
    const member = identify(server.data, request, route)
    const handler = Object.hasOwn(routes, route) ? routes[route] : undefined
    if (!handler) {
      console.warn(`There is no route "${route}"`)
      throw new Refusal('该功能暂未开放')
    }
    const params = await readParams(request, originOf(request))
    const call: Call = { params, member, method: request.method === 'GET' ? 'GET' : 'POST', data: server.data, server, request }
    return await handler(call)
  }
  catch (error) {
    if (error instanceof Refusal)
      return error.toReply()
    console.error(`Route "${route}" failed`, error)
    return { message: '服务器开小差了，请稍后再试', type: 'error' }
  }
}

export function createApp(options: Options = {}): OrvaneServer {
  const file = options.folder && join(options.folder, 'state.json')
  const data = createData(file ? loadRecords(file) : undefined)
  const disk = file ? keepOnDisk(data, file) : undefined
  const app = new Hono<{ Bindings: Partial<HttpBindings> }>()
  const server: OrvaneServer = {
    fetch: (request, env) => app.fetch(request, env as Partial<HttpBindings>),
    attach: http => attachSocket(http, server),
    data,
    adverts: new Adverts(),
    codes: new Codes(),
    sliders: new SliderChecks(),
    payments: new Payments(),
    providers: new Providers(),
    faults: new Faults(),
    uploads: options.folder ? join(options.folder, 'uploads') : mkdtempSync(join(tmpdir(), 'orvane-')),
    touch: () => disk?.touch(),
    flush: () => disk?.flush(),
  }

  async function callRoute(c: ApiContext) {
    const route = (c.req.query('r') ?? '').replace('/', '.')
    const fault = await server.faults.meet(route)
    if (fault?.broken) {
      c.env?.incoming?.destroy()
      return c.body(null)
    }
    const reply = fault?.reply ?? await answer(server, c.req.raw, route)
    server.touch()
    return c.body(toReader(JSON.stringify(reply ?? null), originOf(c.req.raw)), 200, { 'content-type': 'application/json; charset=utf-8' })
  }

  // Members are known by headers that only the app can send, so any page may ask.
  const anyOrigin = cors({ origin: '*' })
  app.use('/api/*', anyOrigin, bodyLimit({ maxSize: 300 * MEGABYTE }))
  app.use('/addons/*', anyOrigin)
  app.use('/attachment/*', anyOrigin)
  app.get('/api/m/velmora', callRoute)
  app.post('/api/m/velmora', callRoute)
  if (options.development)
    app.route('/development', developmentRoutes(server))
  serveFiles(app, server.uploads, options.dist)
  return server
}
