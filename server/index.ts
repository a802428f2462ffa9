import './base/timeZone'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { createServer } from 'node:http'
import { getRequestListener } from '@hono/node-server'
import { createApp } from './app'
import { startJobs } from './jobs'

const port = Number(process.env.PORT) || 8080
const hotReload = process.argv.includes('--dev')

const app = createApp({
  folder: process.env.ORVANE_DATA || '.data',
  dist: hotReload ? undefined : 'dist',
  development: process.env.NODE_ENV !== 'production',
})
const answer = getRequestListener(app.fetch)
const http = createServer()
app.attach(http)
http.on('request', hotReload ? await withHotReload() : answer)

/** Vite serves the app's files, this server everything else. */
async function withHotReload() {
  const { createServer } = await import('vite')
  const vite = await createServer({ server: { middlewareMode: true, hmr: { server: http } }, appType: 'spa' })
  return (request: IncomingMessage, response: ServerResponse) => {
    if (/^\/(?:api|app|addons|attachment|development|ws)\//.test(request.url ?? ''))
      answer(request, response)
    else
      vite.middlewares(request, response)
  }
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
http.listen(port, () => {
  console.info(`Orvane: http://localhost:${port}/`)
  // Requests and jobs write in transactions, so it is safe to keep running after an error.
  process.on('uncaughtException', error => console.error('Uncaught exception:', error))
})
