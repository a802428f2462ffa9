/**
 * Keeps the app's page with its scripts and styles, so that it starts quickly, and also while its server can't be
 * reached. The server's page comes first if it comes soon: a new build shows at the next start. The names of the other
 * files change with their content, so a page never gets those of another build.
 */
const files = () => caches.open('start')
const keptFile = file => files().then(kept => kept.match(file, { ignoreVary: true })).catch(() => undefined)
const store = async (file, reply) => (await files()).put(file, reply)
const startFiles = html => html.match(/\/assets\/[^"]+/g) ?? []

/** ms after which the app starts with the kept page, or without what it has kept if the browser doesn't give it out */
const START_PATIENCE = 3000
/** ms without a byte of any file after which the connections may be dead */
const SILENCE = 8000
/** the same before the first answer; at 6 KB/s, the first encrypted piece takes almost as long */
const FIRST_SILENCE = 3000
/** the same for the page, which is small and comes before all others */
const PAGE_SILENCE = 2000
/** On a slow line, what waits for others may take so many times what a small request takes. */
const SLOWNESS = 4
/** ms after which a small request without an answer is sent again; in a tunnel it is lost */
const TRIAL_TIME = 8000

/** when the last byte of any file arrived */
let lastByteAt = 0
/** Each asks on another connection for a file that is on its way, if it brings nothing. */
const repetitions = new Set()

const soon = answer => Promise.race([answer, new Promise(resolve => setTimeout(resolve, START_PATIENCE))])

/** The kept file, or the server's. Either may never come: connections die, and a browser may lose the files that it keeps. */
function firstOf(kept, server) {
  const arrive = async () => (await server.catch(() => undefined))?.ok ? server : await soon(kept) ?? server
  return Promise.race([kept.then(file => file ?? server), arrive()])
}

/** `heard` is called at each piece that arrives. */
async function whole(reply, heard) {
  // An answer that only leads elsewhere has no body that could be read.
  if (!reply.body)
    return reply
  const parts = []
  const reader = reply.body.getReader()
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    parts.push(part.value)
    heard()
  }
  return new Response(new Blob(parts), reply)
}

let triedAt = 0

/**
 * Files that bring nothing may only wait for others on a slow line, where asking again would make it slower still. They
 * hang on dead connections if another one soon answers a small request, and they still bring nothing.
 */
async function tryLine(file) {
  if (Date.now() - triedAt < TRIAL_TIME)
    return
  const startedAt = triedAt = Date.now()
  const end = new AbortController()
  setTimeout(() => end.abort(), 2 * TRIAL_TIME)
  // Without credentials browsers use other connections.
  await fetch(file, { method: 'HEAD', credentials: 'omit', cache: 'no-store', redirect: 'manual', signal: end.signal }).catch((error) => {
    // A proxy that closes the connection tells as much as an answer. Without a network, the browser itself refuses.
    if (end.signal.aborted || !navigator.onLine)
      throw error
  })
  // In case that only this request was held up, another one follows.
  triedAt = 0
  await new Promise(resolve => setTimeout(resolve, (SLOWNESS - 1) * (Date.now() - startedAt)))
  if (lastByteAt < startedAt)
    repetitions.forEach(repeat => repeat())
}

/**
 * Loads a whole file. In lifts and behind some carriers, connections die without a word: they never answer, and nobody
 * closes them. Of those that are tried, the first that brings something goes on alone, however slow it is.
 */
function load(file, preloaded) {
  return new Promise((resolve, reject) => {
    let connections = []
    let tries = 0
    let isAnswered = false
    let askedAt

    const isSilent = patience => Date.now() - Math.max(askedAt, lastByteAt) > patience
    const firstPatience = () => tries > 1 ? SILENCE : file.mode === 'navigate' ? PAGE_SILENCE : FIRST_SILENCE

    const watch = setInterval(() => {
      if (isSilent(isAnswered ? SILENCE : firstPatience()))
        tryLine(file).catch(() => {})
    }, 250)

    function repeat() {
      if (isSilent(firstPatience()))
        void ask()
    }

    function finish() {
      clearInterval(watch)
      repetitions.delete(repeat)
    }

    async function ask() {
      const connection = new AbortController()
      const { signal } = connection
      const isRepeated = tries++ > 0
      // The other connections are those without credentials. Browsers open only six to a host, so few may hang.
      const credentials = tries % 2 ? 'same-origin' : 'omit'
      connections.push(connection)
      connections.splice(0, connections.length - 2).forEach(oldest => oldest.abort())
      askedAt = Date.now()

      const hear = () => {
        lastByteAt = Date.now()
        connections.filter(other => other !== connection).forEach(other => other.abort())
        connections = [connection]
      }

      try {
        // From the browser's cache, the repetition would wait for the first request.
        const reply = await (isRepeated ? fetch(file, { signal, credentials, cache: 'no-store' }) : preloaded) ?? await fetch(file, { signal })
        isAnswered = true
        lastByteAt = Date.now()
        // A gate in front of the server refuses requests without cookies, or leads them to its own page.
        if (credentials === 'omit' && (!reply.ok || reply.redirected))
          throw new Error(`${reply.status} for ${reply.url}`)
        const result = await whole(reply, hear)
        hear()
        finish()
        resolve(result)
      }
      catch (error) {
        connections = connections.filter(other => other !== connection)
        if (connections.length)
          return
        // Some browsers never ask again for a script that has failed.
        if (tries < 2)
          return ask()
        finish()
        reject(error)
      }
    }
    repetitions.add(repeat)
    void ask()
  })
}

/** The scripts and styles on their way, by their address: both the page and this worker need those of a new build. */
const assets = new Map()

async function loadAsset(path) {
  const { href } = new URL(path, location.origin)
  if (!assets.has(href))
    assets.set(href, load(href).finally(() => assets.delete(href)))
  return (await assets.get(href)).clone()
}

// Some servers answer with a page where a file is missing.
const isFile = reply => reply.ok && !reply.headers.get('content-type')?.includes('html')

async function download(file) {
  const reply = await loadAsset(file)
  if (!isFile(reply))
    throw new Error(`${reply.status} for ${file}`)
  return reply
}

/** The page of the last start stays until everything is here that the new one needs. */
async function keep(page, isRunning) {
  const kept = await files()
  const html = await page.clone().text()
  const old = await kept.match('/')
  if (html === await old?.text())
    return

  const needed = startFiles(html)
  // A gate in front of the server may answer with a page of its own.
  if (!needed.length)
    return
  await Promise.all(needed.map(async (file) => {
    if (!await kept.match(file, { ignoreVary: true }))
      await kept.put(file, await download(file))
  }))
  await kept.put('/', page)

  // The build that is running instead still needs its files. The next new build removes them.
  if (!isRunning)
    return
  const outdated = (await kept.keys()).filter(({ url }) => !['/', ...needed].includes(new URL(url).pathname))
  await Promise.all(outdated.map(file => kept.delete(file)))
}

async function startPage(event) {
  let isLate = false
  const server = load(event.request, event.preloadResponse)
  event.waitUntil(server.then(page => page.ok && keep(page.clone(), !isLate)).catch(console.warn))
  const kept = keptFile('/')
  const page = await soon(server).catch(() => undefined)
  isLate = !page
  // A proxy answers for a server that is away.
  return page && page.status < 500 ? page : firstOf(kept, server).catch(() => Response.error())
}

async function asset(event) {
  const kept = keptFile(event.request)
  const held = await soon(kept)
  if (held)
    return held
  const server = loadAsset(event.request.url)
  event.waitUntil(server.then(reply => isFile(reply) && store(event.request, reply.clone())).catch(console.warn))
  return firstOf(kept, server)
}

self.addEventListener('install', (event) => {
  self.skipWaiting()
  event.waitUntil(load('/').then(keep))
})

// The page is on its way while this worker wakes up. A first visit goes on with it, too.
self.addEventListener('activate', event => event.waitUntil(Promise.all([self.registration.navigationPreload?.enable(), self.clients.claim()])))

self.addEventListener('fetch', (event) => {
  const { mode, url } = event.request
  const { origin, pathname } = new URL(url)
  if (mode === 'navigate' && pathname === '/')
    event.respondWith(startPage(event))
  else if (origin === location.origin && pathname.startsWith('/assets/'))
    event.respondWith(asset(event))
})
