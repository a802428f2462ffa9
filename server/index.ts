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

/** The app's files come from Vite, everything else from the server. */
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

// A full disk behind the log is no reason to stop serving: the line is lost. Unheard, its error would be logged, and fail again, for ever.
for (const log of [process.stdout, process.stderr])
  log.on('error', () => {})

process.on('SIGINT', stop)
process.on('SIGTERM', stop)
http.listen(port, () => {
  console.info(`Orvane: http://localhost:${port}/`)
  // What a request or a job changes is one transaction, so a forgotten error leaves nothing half done behind.
  process.on('uncaughtException', error => console.error('Nobody caught this:', error))
})
