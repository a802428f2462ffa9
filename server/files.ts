/*
 * Registers the routes for fixed files, card pictures, uploads and, if `dist` is given, the built
 * web app. Hono tries routes in the order of registration, so the precise paths stand before the
 * wildcards, and the catch-all for `dist` must stay last.
 */
import type { HttpBindings } from '@hono/node-server'
import type { Context, Hono } from 'hono'
import { mkdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { serveStatic } from '@hono/node-server/serve-static'
import { compress } from 'hono/compress'
import { originOf } from './addresses'
import { drawCode } from './memberCard'
import { regions } from './regions'
import { mediaType } from './uploads'

const staticFolder = fileURLToPath(new URL('./static', import.meta.url))

/** The site's web entry leads an embedded page to its target. */
function openWebPage(c: Context) {
  const target = decodeTarget(c.req.query('url') ?? '')
  if (c.req.query('r') !== 'web' || !/^https?:\/\//i.test(target))
    return c.notFound()
  // The address of this entry may carry the member's token.
  return c.body(null, 302, { location: target, 'referrer-policy': 'no-referrer' })
}

/** Addresses that hold a query arrive encoded once more. */
function decodeTarget(target: string): string {
  // "https%3A%2F%2F…" is decoded a second time; a plain address passes unchanged.
  try {
    return /^https?%3A/i.test(target) ? decodeURIComponent(target) : target
  }
  catch {
    // A broken escape ends here, and the empty target makes `openWebPage` answer with not found.
    return ''
  }
}

export function serveFiles(app: Hono<{ Bindings: Partial<HttpBindings> }>, uploads: string, dist?: string) {
  app.get('/app/m/velmora/mobile', openWebPage)

  app.get('/addons/velmora/static/address.json', compress(), c => c.json(regions))
  // The pattern admits digits before ".png", and `parseInt` stops at the dot: "12.png" gives 12.
  app.get('/addons/velmora/static/card/:name{\\d+\\.png}', async (c) => {
    const picture = await drawCode(Number.parseInt(c.req.param('name')), originOf(c.req.raw))
    return c.body(new Uint8Array(picture), 200, { 'content-type': 'image/png' })
  })
  app.get('/addons/velmora/static/*', serveStatic({
    root: staticFolder,
    rewriteRequestPath: path => path.replace('/addons/velmora/static', ''),
  }))

  mkdirSync(uploads, { recursive: true, mode: 0o700 })
  app.get('/attachment/*', serveStatic({
    root: uploads,
    rewriteRequestPath: path => path.replace('/attachment', ''),
    // Clients may keep an upload for a year without asking again, so a path must never get new
    // contents.
    onFound(path, c) {
      c.header('content-type', mediaType(path))
      c.header('x-content-type-options', 'nosniff')
      c.header('accept-ranges', 'bytes')
      c.header('cache-control', 'public, max-age=31536000, immutable')
    },
  }))

  if (!dist)
    return
  // Applies to the routes below; an upload that was found has been answered before.
  app.use('/*', compress())
  app.get('/assets/*', serveStatic({
    root: dist,
    onFound: (_path, c) => c.header('cache-control', 'public, max-age=31536000, immutable'),
  }))
  // Pages keep their address across builds, so browsers must check them each time.
  app.get('/*', serveStatic({ root: dist, onFound: (_path, c) => c.header('cache-control', 'no-cache') }))
}
