/*
 * Runs the source of public/worker.js in a separate context with a fake clock, a cache in memory
 * and a scripted network. `startWorker` builds these and catches the listeners that the worker
 * registers; `ask` then plays the page, sends a fetch event, moves the clock on and returns what
 * has arrived. A network is a list of answers which the requests use up in order, so the order
 * within a list matters.
 */
import { readFileSync } from 'node:fs'
import { runInNewContext } from 'node:vm'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'

const code = readFileSync('public/worker.js', 'utf8')
const pageOf = (build: string) => `<script src="/assets/${build}.js"></script>`

// Must run before `startWorker`, which hands the current global timers and `Date` to the worker.
// What isn't listed stays real, so promises and streams proceed as usual.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval', 'clearInterval', 'Date'] }))
afterEach(() => void vi.useRealTimers())

type Answer = (file: string, aborted: Promise<never>) => Promise<Response>

/** Answers after some seconds; Infinity: on a connection that has died. */
const after = (seconds: number, reply: () => Response): Answer => async (_, aborted) =>
  Promise.race([aborted, new Promise<Response>(resolve => seconds < Infinity && setTimeout(() => resolve(reply()), seconds * 1000))])
/**
 * Sets no timer, so nothing but an abort by the worker ends such a request.
 */
const dead = after(Infinity, Response.error)
const refused: Answer = async () => { throw new TypeError('Failed to fetch') }

/** A phone on which the build "old" is kept, with the answers to its next requests; the last one repeats. */
function startWorker(...answers: Answer[]) {
  const kept = new Map([['/', pageOf('old')], ['/assets/old.js', 'old']].map(([path = '', text]) => [path, new Response(text)]))
  const pathOf = (file: string | { url: string }) => new URL(typeof file === 'string' ? file : file.url, 'https://app.test').pathname
  const cache = {
    // A body can be read only once. The clone leaves the kept response readable for later requests
    // and for the checks on `kept`.
    match: async (file: string) => kept.get(pathOf(file))?.clone(),
    put: async (file: string, reply: Response) => void kept.set(pathOf(file), reply),
    delete: async (file: string) => kept.delete(pathOf(file)),
    keys: async () => [...kept.keys()].map(path => ({ url: `https://app.test${path}` })),
  }
  const request = vi.fn((file: string, { signal }: RequestInit = {}) => {
    // Rejects once the worker aborts its request. Without a signal it stays pending, and the
    // answer alone decides the outcome.
    const aborted = new Promise<never>((_, reject) => signal?.addEventListener('abort', () => reject(new Error('aborted'))))
    // Answers such as `newBuild` ignore `aborted`. Without this handler, an abort would then be an
    // unhandled rejection, which makes Vitest fail the run.
    aborted.catch(() => {})
    return (answers.length > 1 ? answers.shift()! : answers[0]!)(pathOf(file), aborted)
  })
  const listeners: Record<string, (event: object) => void> = {}
  runInNewContext(code, {
    self: { addEventListener: (name: string, listener: (event: object) => void) => listeners[name] = listener },
    caches: { open: async () => cache },
    location: { origin: 'https://app.test' },
    console: { warn: () => {} },
    navigator: { onLine: true },
    fetch: request,
    Response,
    Blob,
    AbortController,
    URL,
    setTimeout,
    setInterval,
    clearInterval,
    Date,
  })

  /** What the page gets within the given time, and whether it has come. */
  async function ask(path: string, seconds: number): Promise<string | undefined> {
    let text: string | undefined
    const mode = path === '/' ? 'navigate' : 'cors'
    listeners.fetch?.({
      request: { url: `https://app.test${path}`, mode },
      // A status from 400 on is reported as its number, hence the '404' expected below. A rejected
      // reply gives the text of its error.
      respondWith: (reply: Promise<Response>) => void reply.then(async reply => text = reply.status < 400 ? await reply.text() : String(reply.status), String),
      waitUntil: () => {},
    })
    // The async variant lets promises settle between timers, so timers that the worker sets on the
    // way fire as well.
    await vi.advanceTimersByTimeAsync(seconds * 1000)
    // Still undefined if no reply came within the time.
    return text
  }
  // HEAD requests use up an answer but aren't counted, so a test may list more answers than the
  // requests it expects.
  const requestsFor = (path: string) => request.mock.calls.filter(([file, { method } = {}]) => pathOf(file) === path && method !== 'HEAD').length
  return { ask, requestsFor, kept }
}

const newBuild: Answer = async path => new Response(path === '/' ? pageOf('new') : 'new')
/**
 * `redirected` is a getter that is false for a constructed response, so an own property has to
 * cover it.
 */
const gate: Answer = async () => Object.defineProperty(new Response('<html>Who are you?'), 'redirected', { value: true })
/**
 * Delays the page alone; the files of the new build come at once.
 */
const late = (seconds: number): Answer => (path, aborted) => path === '/' ? after(seconds, () => new Response(pageOf('new')))(path, aborted) : newBuild(path, aborted)

it.each([
  ['the new build if the server answers in time', [late(1)], 'new'],
  ['the new build if only the first connection is dead', [dead, newBuild], 'new'],
  ['the new build though a gate leads a repetition without cookies elsewhere', [late(2.8), gate, gate, newBuild], 'new'],
  ['the kept build while the server is slow', [late(10)], 'old'],
  ['the kept build while nothing answers', [dead], 'old'],
  ['the kept build while a proxy answers for the server', [after(0, () => new Response('', { status: 502 }))], 'old'],
  ['the kept build without a network', [refused], 'old'],
] as [string, Answer[], string][])('starts %s', async (_, answers, build) => {
  // The page has four seconds: an answer after 1 or 2.8 seconds is in time, one after 10 is not.
  expect(await startWorker(...answers).ask('/', 4)).toBe(pageOf(build))
})

it('keeps a new build that comes late for the next start, with the files of the running one', async () => {
  const { ask, kept } = startWorker(late(9))
  // The page comes after 9 seconds, which leaves 3 for the worker to fetch and keep its script.
  await ask('/', 12)
  expect(await kept.get('/')?.text()).toBe(pageOf('new'))
  expect([...kept.keys()]).toEqual(expect.arrayContaining(['/assets/new.js', '/assets/old.js']))
})

/** Brings a piece every few seconds, and after the given number of pieces no more. */
const slow = (seconds: number, pieces = 10): Answer => async () => {
  let piece = 0
  return new Response(new ReadableStream({
    // After the last piece the promise never resolves, so the stream neither closes nor fails,
    // like a line that went silent. `slow(6)` needs 10 × 6 = 60 seconds, within the 70 of its
    // test.
    pull: stream => new Promise<void>(resolve => piece < pieces && setTimeout(() => {
      stream.enqueue(new TextEncoder().encode(String(piece++)))
      // A complete file has ten pieces, "0123456789". With `pieces` = 5 this is never reached.
      if (piece === 10)
        stream.close()
      resolve()
    }, seconds * 1000)),
  }))
}

it.each([
  ['is asked for on another connection if the first is dead', [dead, newBuild], 4, 'new', 2],
  ['is asked for again though a proxy refuses the small request', [dead, refused, newBuild], 4, 'new', 2],
  ['comes once from a slow line', [slow(6)], 70, '0123456789', 1],
  ['comes from a server that thinks for a while', [after(7, () => new Response('new'))], 8, 'new', 1],
  ['is asked for again if its connection dies half-way', [slow(1, 5), newBuild], 15, 'new', 2],
  ['comes as soon as the line is back', [dead, dead, dead, newBuild], 27, 'new', 2],
  ['may be missing', [after(0, () => new Response('', { status: 404 }))], 1, '404', 1],
] as [string, Answer[], number, string, number][])('a file %s', async (_, answers, seconds, text, requests) => {
  const { ask, requestsFor } = startWorker(...answers)
  expect(await ask('/assets/page.js', seconds)).toBe(text)
  expect(requestsFor('/assets/page.js')).toBe(requests)
})

it('loads a file of a new build once, though it waits for others on a slow line, and the worker keeps it for the next start', async () => {
  const { ask, requestsFor } = startWorker((path, aborted) => path === '/' ? newBuild(path, aborted) : after(25, () => new Response('new'))(path, aborted))
  await ask('/', 1)
  // The script takes 25 seconds, so one download fits into the 30 given here.
  expect(await ask('/assets/new.js', 30)).toBe('new')
  expect(requestsFor('/assets/new.js')).toBe(1)
})
