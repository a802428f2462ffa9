import { mkdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { HttpBindings } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import type { Context, Hono } from 'hono'
import { compress } from 'hono/compress'
import { html } from 'hono/html'
import { secureHeaders } from 'hono/secure-headers'
import { originOf } from '../base/addresses'
import { thumbnails } from '../base/pictures'
import { drawMemberQrCode, drawGroupQrCode } from '../base/qrCodes'
import { drawPoster } from '../commission/poster'
import { regions } from './regions'
import { mediaType } from './uploads'

const staticFolder = fileURLToPath(new URL('../static', import.meta.url))

/** Allows scripts of this server only, but pictures, videos and embedded pages of any site that members link to. */
export const securityHeaders = secureHeaders({
  contentSecurityPolicy: {
    defaultSrc: ['\'self\''],
    // The QR code scanner is WebAssembly.
    scriptSrc: ['\'self\'', '\'wasm-unsafe-eval\''],
    workerSrc: ['\'self\'', 'blob:'],
    styleSrc: ['\'self\'', '\'unsafe-inline\''],
    imgSrc: ['\'self\'', 'https:', 'data:', 'blob:'],
    mediaSrc: ['\'self\'', 'https:', 'data:', 'blob:'],
    fontSrc: ['\'self\'', 'data:'],
    // The app may have been built for another installation.
    connectSrc: ['\'self\'', 'https:', 'wss:', 'data:', 'blob:'],
    frameSrc: ['\'self\'', 'https:', 'http:', 'blob:'],
    objectSrc: ['\'none\''],
    baseUri: ['\'self\''],
    formAction: ['\'self\''],
    frameAncestors: ['\'self\''],
  },
  // Apps of other origins load these files, and the proxy decides about HTTPS.
  crossOriginResourcePolicy: false,
  strictTransportSecurity: false,
  referrerPolicy: false,
})

/**
 * Redirects an embedded page to its target. Anybody can write a link to this address, so outside of the app it only
 * shows the target.
 */
function openWebPage(c: Context) {
  const target = c.req.query('url') ?? ''
  if (c.req.query('r') !== 'web' || !/^https?:\/\//i.test(target) || !URL.canParse(target))
    return c.notFound()
  // The address of this page may contain the member's token.
  c.header('referrer-policy', 'no-referrer')
  const [purpose, origin] = [c.req.header('sec-fetch-dest'), c.req.header('sec-fetch-site')]
  // Safari before 16.4 and pages over http don't tell.
  const isEmbedded = !purpose || (purpose === 'iframe' && origin === 'same-origin')
  if (isEmbedded)
    // An address with letters that a header can't hold would be encoded as a whole, with the codes that it has already.
    return c.redirect(new URL(target).href)
  return c.html(html`<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>即将离开</title>
    <p>即将离开本站，前往：</p><p><a href="${target}" rel="noreferrer">${target}</a></p>`)
}

export function serveFiles(app: Hono<{ Bindings: Partial<HttpBindings> }>, uploads: string, dist?: string) {
  app.get('/app/m/velmora/mobile', openWebPage)

  app.get('/addons/velmora/static/address.json', compress(), c => c.json(regions))
  app.get('/addons/velmora/static/card/:name{\\d+\\.png}', async (c) => {
    const picture = await drawMemberQrCode(Number.parseInt(c.req.param('name')), originOf(c.req.raw))
    return c.body(new Uint8Array(picture), 200, { 'content-type': 'image/png' })
  })
  app.get('/addons/velmora/static/poster/:name{\\d+\\.png}', async (c) => {
    const picture = await drawPoster(Number.parseInt(c.req.param('name')), originOf(c.req.raw))
    return c.body(new Uint8Array(picture), 200, { 'content-type': 'image/png' })
  })
  app.get('/addons/velmora/static/group-card/:name{\\d+-\\d+\\.png}', async (c) => {
    const [gid = 0, inviter = 0] = c.req.param('name').split(/[-.]/).map(Number)
    const picture = await drawGroupQrCode(gid, inviter, originOf(c.req.raw))
    return c.body(new Uint8Array(picture), 200, { 'content-type': 'image/png' })
  })
  app.get('/addons/velmora/static/*', thumbnails(staticFolder, '/addons/velmora/static'), serveStatic({
    root: staticFolder,
    rewriteRequestPath: path => path.replace('/addons/velmora/static', ''),
    // So that phones still show them without a network.
    onFound(path, c) {
      if (/\.(?:svg|webp|png|jpg)$/.test(path))
        c.header('cache-control', 'public, max-age=86400')
    },
  }))

  mkdirSync(uploads, { recursive: true, mode: 0o700 })
  app.get('/attachment/*', thumbnails(uploads, '/attachment'), serveStatic({
    root: uploads,
    rewriteRequestPath: path => path.replace('/attachment', ''),
    onFound(path, c) {
      const type = mediaType(path)
      c.header('content-type', type)
      // HTML and SVG files could run scripts here, so unknown types are only downloaded.
      if (type === 'application/octet-stream')
        c.header('content-disposition', 'attachment')
      c.header('accept-ranges', 'bytes')
      c.header('cache-control', 'public, max-age=31536000, immutable')
    },
  }))

  if (!dist)
    return
  app.use('/*', compress())
  app.get('/assets/*', serveStatic({
    root: dist,
    precompressed: true,
    onFound: (_path, c) => c.header('cache-control', 'public, max-age=31536000, immutable'),
  }))
  app.get('/*', serveStatic({ root: dist, onFound: (_path, c) => c.header('cache-control', 'no-cache') }))
}
