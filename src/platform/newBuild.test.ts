import { expect, it, vi } from 'vitest'
import { restartForNewBuild } from './newBuild'

const scripts = (...files: string[]) => files.map(file => `<script type="module" src="/assets/${file}.js"></script>`).join('')
const page = (...files: string[]) => async () => new Response(scripts(...files))

it.each([
  ['starts afresh when the server has a new build', page('same', 'new'), 1],
  ['stays when the build is the same', page('same', 'old'), 0],
  ['stays without a network', async () => { throw new TypeError('Failed to fetch') }, 0],
])('%s', async (_, answer, restarts) => {
  const running = new DOMParser().parseFromString(scripts('same', 'old'), 'text/html').querySelectorAll('script')
  vi.spyOn(document, 'querySelectorAll').mockReturnValue(running)
  vi.stubGlobal('fetch', vi.fn(answer))
  const reload = vi.spyOn(location, 'reload').mockReturnValue(undefined)
  const listen = vi.spyOn(window, 'addEventListener')
  restartForNewBuild()
  await (listen.mock.calls[0]?.[1] as () => Promise<void>)()
  expect(reload).toHaveBeenCalledTimes(restarts)
})
