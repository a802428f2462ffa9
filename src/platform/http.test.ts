/*
 * Runs request against a replaced global fetch, so that a test decides what the server or the
 * network answers. The tests cover where the data goes, which bodies count as a reply, which
 * reason a failure carries and when cookies are sent. The http module remembers between requests
 * that a gate wants cookies, so the order of calls matters in the last two tests.
 */
import { expect, it, vi } from 'vitest'
import { request } from './http'

/**
 * The unused parameters give mock.calls its types, through which a test reads the address and the
 * body that were sent.
 */
function answer(body: string, status = 200) {
  const call = vi.fn(async (_url: string, _init: RequestInit) => new Response(body, { status }))
  vi.stubGlobal('fetch', call)
  return call
}

it('puts the data of a GET into the query and that of a POST into the body', async () => {
  const call = answer('{}')
  const data = { name: '张 & 三', filter: { sex: 1 }, ids: [1, 2], off: false, none: undefined }
  await request({ url: 'https://site.test/api?i=1#part', data })
  const url = new URL(call.mock.calls[0]?.[0] ?? '')
  expect(Object.fromEntries(url.searchParams)).toEqual({ i: '1', name: '张 & 三', filter: '{"sex":1}', ids: '[1,2]', off: 'false' })
  expect(url.hash).toBe('#part')

  await request({ url: 'https://site.test/api', method: 'POST', data })
  expect(JSON.parse(String(call.mock.calls[1]?.[1].body))).toEqual({ name: '张 & 三', filter: { sex: 1 }, ids: [1, 2], off: false })
})

// In the second row, parsing gives a text that starts with a brace, so it is parsed once more. The
// text 5 from the fifth row has no brace and stays a string. With dataType 'text' the body isn't
// parsed at all.
it.each([
  ['{"a":1}', 500, {}, { a: 1 }],
  [JSON.stringify('{"a":1}'), 200, {}, { a: 1 }],
  ['5', 200, {}, 5],
  ['ok', 200, { allowText: true }, 'ok'],
  ['"5"', 200, { allowText: true }, '5'],
  ['{"a":1}', 200, { dataType: 'text' }, '{"a":1}'],
] as const)('accepts JSON of any status, and text where it is allowed: %s', async (body, status, options, data) => {
  answer(body, status)
  expect(await request({ url: 'https://site.test/', ...options })).toMatchObject({ status, data })
})

// Blank texts and those starting with "<" fail even where text is allowed. The last two rows fail
// because it isn't: a warning before the JSON makes the whole body unparsable, which leaves a
// string.
it.each([
  ['<html>502 Bad Gateway</html>', 502, true],
  ['busy', 503, true],
  ['\n<!DOCTYPE html><p>Back soon', 200, true],
  ['', 200, true],
  ['<br />\n<b>Fatal error</b>: Too many connections', 200, true],
  ['Warning: Undefined index\n{"type":"success"}', 200, false],
  ['"busy"', 200, false],
])('an error text counts as a lost reply: %j', async (body, status, allowText) => {
  answer(body, status)
  await expect(request({ url: 'https://site.test/', method: 'POST', allowText })).rejects.toMatchObject({ reason: 'network' })
})

it('rejects with the reason why there is no reply', async () => {
  vi.stubGlobal('fetch', vi.fn().mockRejectedValue(new TypeError('Failed to fetch')))
  await expect(request({ url: 'https://site.test/' })).rejects.toMatchObject({ reason: 'network' })

  vi.stubGlobal('fetch', (_url: string, { signal }: RequestInit) => new Promise((_, reject) => {
    // A signal that is already aborted fires no further event, so without this check the last call
    // below would never settle.
    if (signal?.aborted)
      reject(signal.reason)
    signal?.addEventListener('abort', () => reject(signal.reason))
  }))
  await expect(request({ url: 'https://site.test/', timeout: 5 })).rejects.toMatchObject({ reason: 'timeout' })
  const controller = new AbortController()
  const call = request({ url: 'https://site.test/', signal: controller.signal })
  controller.abort()
  await expect(call).rejects.toMatchObject({ reason: 'abort' })
  await expect(request({ url: 'https://site.test/', signal: controller.signal })).rejects.toMatchObject({ reason: 'abort' })
})

it('sends cookies where a gate in front of the server asks for them, and takes a refusal of the server itself as an answer', async () => {
  const credentials: unknown[] = []
  let refusal = '{"type":"error"}'
  vi.stubGlobal('fetch', async (_url: string, init: RequestInit) => {
    credentials.push(init.credentials)
    return init.credentials === 'omit' ? new Response(refusal, { status: 403 }) : new Response('{"a":1}')
  })
  const ask = async () => (await request({ url: 'https://site.test/', method: 'POST', isApart: true })).data
  expect(await ask()).toEqual({ type: 'error' })
  refusal = '<html>Who are you?'
  expect(await ask()).toEqual({ a: 1 })
  expect(await ask()).toEqual({ a: 1 })
  // The JSON refusal is taken as the answer after one request. The HTML one is no JSON, so that
  // request is repeated with cookies, and the third call sends them at once.
  expect(credentials).toEqual(['omit', 'omit', 'same-origin', 'same-origin'])
})

it('sends cookies where a gate leads requests without them to another page', async () => {
  // The test before has left the module set to send cookies, which would skip the request without
  // them. A fresh copy starts unset.
  vi.resetModules()
  const { request: ask } = await import('./http')
  vi.stubGlobal('fetch', async (_url: string, { credentials, redirect }: RequestInit) => {
    if (credentials !== 'omit')
      return new Response('{"a":1}')
    // Browsers describe a redirection that they don't follow like this.
    return redirect === 'manual' ? { status: 0, body: null, headers: new Headers() } : new Response('<html>Who are you?')
  })
  expect((await ask({ url: 'https://site.test/', method: 'POST', isApart: true })).data).toEqual({ a: 1 })
})
