// @vitest-environment node
import { expect, it } from 'vitest'
import { start } from '../testing'

// Codes already in the address stay as they are: %25 doesn't become %2525, while 你, which a header
// can't hold, is encoded.
it.each([
  ['https://a.test/?b=%26+c#/offer?d=1', 'https://a.test/?b=%26+c#/offer?d=1'],
  ['https://a.test/你?b=100%25', 'https://a.test/%E4%BD%A0?b=100%25'],
])('leads an embedded page to %s', async (url, location) => {
  const [app] = start(1)
  // Without a sec-fetch-dest header the request counts as embedded, hence a redirect.
  const entry = new Request(`http://localhost/app/m/velmora/mobile?i=1&r=web&url=${encodeURIComponent(url)}&authkey=secret`)
  expect((await app.fetch(entry)).headers.get('location')).toBe(location)
})
