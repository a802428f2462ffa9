/**
 * Lets the app start while its server can't be reached: the page itself is kept here, its scripts and styles
 * are in the browser's own cache. The server's page always comes first, so a new build shows at the next start.
 */
const pages = () => caches.open('start-page')

async function keep(page) {
  const kept = await pages()
  await kept.put('/', page)
}

async function startPage(event) {
  const kept = () => pages().then(cache => cache.match('/')).catch(() => undefined)
  try {
    const page = await fetch(event.request)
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

self.addEventListener('install', (event) => {
  self.skipWaiting()
  event.waitUntil(pages().then(kept => kept.add('/')))
})

self.addEventListener('fetch', (event) => {
  const { mode, url } = event.request
  if (mode === 'navigate' && new URL(url).pathname === '/')
    event.respondWith(startPage(event))
})
