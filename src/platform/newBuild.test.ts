import { expect, it, vi } from 'vitest'
import { restartForNewBuild } from './newBuild'

const script = document.createElement('script')
script.setAttribute('src', '/assets/old.js')
const page = (entry: string) => async () => new Response(`<script type="module" src="${entry}"></script>`)

it.each([
  ['starts afresh when the server has a new build', page('/assets/new.js'), 1],
  ['stays when the build is the same', page('/assets/old.js'), 0],
  ['stays without a network', async () => { throw new TypeError('Failed to fetch') }, 0],
])('%s', async (_, answer, restarts) => {
  vi.spyOn(document, 'querySelector').mockReturnValue(script)
  vi.stubGlobal('fetch', vi.fn(answer))
  const reload = vi.spyOn(location, 'reload').mockReturnValue(undefined)
  const listen = vi.spyOn(window, 'addEventListener')
  restartForNewBuild()
  await (listen.mock.calls[0]?.[1] as () => Promise<void>)()
  expect(reload).toHaveBeenCalledTimes(restarts)
})
