/**
 * Keeps the app's page with its scripts and styles, so that it starts quickly, and also while its server can't be
 * reached. The server's page always comes first: a new build shows at the next start. The names of the other files
 * change with their content, so a page never gets those of another build.
 */
const files = () => caches.open('start')
const startFiles = html => html.match(/\/assets\/[^"]+/g) ?? []

async function download(file) {
  const reply = await fetch(file)
  // Some servers answer with a page where a file is missing.
  if (!reply.ok || reply.headers.get('content-type')?.includes('html'))
    throw new Error(`${reply.status} for ${reply.url}`)
  return reply
}

/** The page of the last start stays until everything is here that the new one needs. */
async function keep(page) {
  const kept = await files()
  const html = await page.clone().text()
  const old = await kept.match('/')
  if (html === await old?.text())
    return

  const needed = startFiles(html)
  await Promise.all(needed.map(async (file) => {
    if (!await kept.match(file, { ignoreVary: true }))
      await kept.put(file, await download(file))
  }))
  await kept.put('/', page)

  const outdated = (await kept.keys()).filter(({ url }) => !['/', ...needed].includes(new URL(url).pathname))
  await Promise.all(outdated.map(file => kept.delete(file)))
}

async function startPage(event) {
  const kept = () => files().then(cache => cache.match('/')).catch(() => undefined)
  try {
    const page = await event.preloadResponse ?? await fetch(event.request)
    // A proxy answers for a server that is away.
    if (page.status >= 500)
      return await kept() ?? page
    if (page.ok)
      event.waitUntil(keep(page.clone()).catch(console.warn))
    return page
  }
  catch {
    return await kept() ?? Response.error()
  }
}

async function asset(event) {
  const kept = await files().catch(() => undefined)
  const held = await kept?.match(event.request, { ignoreVary: true })
  if (held)
    return held
  const reply = await fetch(event.request)
  if (kept && reply.ok && !reply.headers.get('content-type')?.includes('html'))
    event.waitUntil(kept.put(event.request, reply.clone()).catch(console.warn))
  return reply
}

self.addEventListener('install', (event) => {
  self.skipWaiting()
  event.waitUntil(fetch('/').then(keep))
})

// The page is on its way while this worker wakes up.
self.addEventListener('activate', event => event.waitUntil(self.registration.navigationPreload?.enable()))

self.addEventListener('fetch', (event) => {
  const { mode, url } = event.request
  const { origin, pathname } = new URL(url)
  if (mode === 'navigate' && pathname === '/')
    event.respondWith(startPage(event))
  else if (origin === location.origin && pathname.startsWith('/assets/'))
    event.respondWith(asset(event))
})
