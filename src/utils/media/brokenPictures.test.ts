/*
 * Checks that broken pictures are requested again when seen anew or when the network returns, and
 * that a dead address is asked ever less often. Fakes for IntersectionObserver and Image let the
 * tests decide what is in sight and whether an address answers. The module under test keeps its
 * state between tests, so each test uses its own addresses.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { emit } from '@/platform/events'
import { retryBrokenPictures } from './brokenPictures'

let see: (target: Element) => void
let requests: string[]
let isReachable: boolean

vi.stubGlobal('IntersectionObserver', class {
  constructor(tell: (entries: { target: Element, isIntersecting: boolean }[]) => void) {
    // Out of sight first, then in sight, so that each call counts as a new sighting.
    see = target => [false, true].forEach(isIntersecting => tell([{ target, isIntersecting }]))
  }

  observe(target: Element) {
    see(target)
  }
})

vi.stubGlobal('Image', class {
  onload = () => {}
  onerror = () => {}
  set src(address: string) {
    requests.push(address)
    // The outcome is decided when the timer fires, so a test must advance the clock before a load
    // ends.
    setTimeout(() => isReachable ? this.onload() : this.onerror())
  }
})

retryBrokenPictures()

beforeEach(() => {
  vi.useFakeTimers()
  requests = []
  isReachable = false
})

/** A picture that has just failed to load; `reloads` counts how often it is given its address again. */
function brokenPicture(address: string) {
  const picture = document.createElement('img')
  document.body.append(picture)
  const reloads = vi.fn()
  // Hides the real src, so that setting it is only counted and the address stays the same.
  Object.defineProperty(picture, 'src', { get: () => address, set: reloads })
  // This event doesn't bubble. The listener on the document gets it while capturing, which needs
  // the picture to be attached.
  picture.dispatchEvent(new Event('error'))
  return { picture, reloads }
}

it('loads a broken picture again when it is seen anew, and a dead address ever more seldom', async () => {
  const { picture, reloads } = brokenPicture('https://a.test/1.png')
  // Seen anew every second, for a minute.
  for (let second = 0; second < 60; second++) {
    see(picture)
    await vi.advanceTimersByTimeAsync(1000)
  }
  // The pauses of 5, 10 and 20 seconds put the requests at about 5, 15 and 35 seconds; the next
  // would be due after 75.
  expect(requests).toHaveLength(3)
  expect(reloads).not.toHaveBeenCalled()

  isReachable = true
  await vi.advanceTimersByTimeAsync(60_000)
  see(picture)
  await vi.advanceTimersByTimeAsync(1)
  see(picture)
  expect([requests.length, reloads.mock.calls]).toEqual([4, [['https://a.test/1.png']]])
})

it('loads the pictures in sight when the network is back, each address once, but none of a covered page', async () => {
  // Their first pause of 5 seconds is still running, so a request within 1 ms shows that the
  // network event lifts it.
  const pictures = [brokenPicture('https://a.test/2.png'), brokenPicture('https://a.test/2.png')]
  const covered = brokenPicture('https://a.test/3.png')
  covered.picture.toggleAttribute('inert', true)
  isReachable = true
  emit('NetworkStatusChange', { isConnected: true, networkType: 'wifi' })
  await vi.advanceTimersByTimeAsync(1)
  expect(requests).toEqual(['https://a.test/2.png'])
  expect(pictures.map(({ reloads }) => reloads.mock.calls.length)).toEqual([1, 1])
})
