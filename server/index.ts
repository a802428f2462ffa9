import './base/timeZone'
import { mkdirSync, realpathSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { networkInterfaces } from 'node:os'
import { resolve, sep } from 'node:path'
import { getRequestListener } from '@hono/node-server'
import { createApp } from './app'
import { startJobs } from './jobs'

const port = Number(process.env.PORT) || 8080
const host = process.env.HOST || '127.0.0.1'
const folder = process.env.ORVANE_DATA || '.data'
const hotReload = process.argv.includes('--dev')

/** All that Vite may read for a browser. By default it serves the whole project, and the data with it. */
const appSources = ['index.html', 'src', 'node_modules']
const servedPaths = [...appSources, 'public', 'dist', 'server/static']

mkdirSync(folder, { recursive: true, mode: 0o700 })
const servedParent = servedPaths.find(path => `${realpathSync.native(folder)}${sep}`.startsWith(`${resolve(path)}${sep}`))
if (servedParent) {
  console.error(`Anybody can download what lies in ${servedParent}/. Set ORVANE_DATA to a folder outside of it.`)
  process.exit(1)
}

const app = createApp({
  folder,
  dist: hotReload ? undefined : 'dist',
  development: process.env.NODE_ENV !== 'production',
  tools: hotReload || process.env.ORVANE_TOOLS === '1',
})
const answer = getRequestListener(app.fetch)
const http = createServer()
app.attach(http)
http.on('request', hotReload ? await withHotReload() : answer)

/** Vite serves the app's files, this server everything else. */
async function withHotReload() {
  const { createServer } = await import('vite')
  const vite = await createServer({ server: { middlewareMode: true, hmr: { server: http }, fs: { allow: appSources } }, appType: 'spa' })
  return (request: IncomingMessage, response: ServerResponse) => {
    if (/^\/(?:api|app|addons|attachment|development|ws)\//.test(request.url ?? ''))
      answer(request, response)
    else
      vite.middlewares(request, response)
  }
}

function printAddresses({ address }: AddressInfo) {
  const isEverywhere = ['0.0.0.0', '::'].includes(address)
  const isLoopback = ['127.0.0.1', '::1'].includes(address)
  const names = isEverywhere
    ? ['localhost', ...Object.values(networkInterfaces()).flat().flatMap(one => one?.family === 'IPv4' && !one.internal ? [one.address] : [])]
    : [isLoopback ? 'localhost' : address]
  for (const name of names)
    console.info(`Orvane: http://${name.includes(':') ? `[${name}]` : name}:${port}/`)
  if (!isLoopback)
    console.warn('Anybody on that network can sign in as a sample member: their passwords are in the README.')
}

startJobs(app)

function stop() {
  app.data.close()
  process.exit()
}

// When the log can't be written, for example on a full disk, the line is lost but the server keeps running. Without a
// listener, the error would be logged, which fails again without end.
for (const log of [process.stdout, process.stderr])
  log.on('error', () => {})

process.on('SIGINT', stop)
process.on('SIGTERM', stop)
http.listen(port, host, () => {
  printAddresses(http.address() as AddressInfo)
  // Requests and jobs write in transactions, so it is safe to keep running after an error.
  process.on('uncaughtException', error => console.error('Uncaught exception:', error))
})
