/**
 * Lets the app start while its server can't be reached: the page itself is kept here, its scripts and styles
 * are in the browser's own cache.
 */
const pages = () => caches.open('start-page')

async function startPage(request) {
  const kept = await pages()
  try {
    const page = await fetch(request)
    if (page.ok)
      await kept.put('/', page.clone())
    return page
  }
  catch {
    return await kept.match('/') ?? Response.error()
  }
}

self.addEventListener('install', (event) => {
  self.skipWaiting()
  event.waitUntil(pages().then(kept => kept.add('/')))
})

self.addEventListener('fetch', (event) => {
  const { mode, url } = event.request
  if (mode === 'navigate' && new URL(url).pathname === '/')
    event.respondWith(startPage(event.request))
})
