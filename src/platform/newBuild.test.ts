/*
 * Checks when the app reloads itself after the code of a page could not be loaded. `scripts`
 * builds the tags of the running page and of the server's answer, and `miss` calls the captured
 * handler directly, so a test can await the whole decision.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { askBeforeRestart, delayRestart, restartForNewBuild } from './newBuild'
import { ui } from './ui'

const scripts = (...files: string[]) => files.map(file => `<script type="module" src="/assets/${file}.js"></script>`).join('')
const page = (...files: string[]) => async () => new Response(scripts(...files))
/**
 * It still lists `same` but not `old`, and one running script that is gone is enough for
 * `isReplaced`.
 */
const newBuild = page('same', 'new')

let reload: ReturnType<typeof vi.spyOn>
/** Tells the app that the code of a page is missing. */
let miss: () => Promise<void>

beforeEach(() => {
  const running = new DOMParser().parseFromString(scripts('same', 'old'), 'text/html').querySelectorAll('script')
  vi.spyOn(document, 'querySelectorAll').mockReturnValue(running)
  reload = vi.spyOn(location, 'reload').mockReturnValue(undefined)
  const listen = vi.spyOn(window, 'addEventListener')
  restartForNewBuild()
  miss = listen.mock.calls[0]?.[1] as () => Promise<void>
})
afterEach(() => void vi.unstubAllGlobals())

it.each([
  ['starts afresh when the server has a new build', newBuild, 1],
  ['stays when the build is the same', page('same', 'old'), 0],
  ['stays without a network', async () => { throw new TypeError('Failed to fetch') }, 0],
])('%s', async (_, answer, restarts) => {
  vi.stubGlobal('fetch', vi.fn(answer))
  await miss()
  expect(reload).toHaveBeenCalledTimes(restarts)
})

it.each([[true, 1], [false, 0]])('asks once before a call ends or a text is lost; confirmed: %s', async (confirmed, restarts) => {
  vi.stubGlobal('fetch', vi.fn(newBuild))
  // The repeated text must appear once in the question, since `restart` gathers the losses in a
  // Set.
  const ends = ['通话会结束', '写好的内容会丢失', '写好的内容会丢失'].map(loss => askBeforeRestart(() => loss))
  // Several scripts of the page are missing.
  const asked = [miss(), miss()]
  await vi.waitFor(() => expect(ui.modal?.content).toContain('通话会结束，写好的内容会丢失。'))
  expect(reload).not.toHaveBeenCalled()
  ui.modal?.settle({ confirmed, text: '' })
  await Promise.all(asked)
  expect(reload).toHaveBeenCalledTimes(restarts)
  // The losses are module state, and one left behind would make the next test's restart ask.
  ends.forEach(end => end())
})

it('waits for the answer to a payment', async () => {
  vi.stubGlobal('fetch', vi.fn(newBuild))
  const end = delayRestart()
  const restarted = miss()
  // `restart` looks again every 300 ms, so this wait spans a round with the write still open.
  await new Promise(resolve => setTimeout(resolve, 400))
  expect(reload).not.toHaveBeenCalled()
  end()
  await restarted
  expect(reload).toHaveBeenCalledOnce()
})
