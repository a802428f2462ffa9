/*
 * Checks which element pulses after a tap with a slow answer, and when none may. Fake timers drive
 * the clock, and stubbed animation methods record the pulsing ids in `pulsing`. The tests tap
 * first, then call `pulseIfSlow` and move the clock past its delay.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { noteTap, pulseIfSlow } from './slowTap'

/** ids of the elements that pulse */
const pulsing = new Set<string>()
let signs: Partial<Animation>[]

beforeEach(() => {
  vi.useFakeTimers({ now: 0 })
  pulsing.clear()
  signs = []
  vi.stubGlobal('matchMedia', () => ({ matches: false }))
  document.getAnimations = () => signs as Animation[]
  // The visibility check counts these rectangles, so here an element is visible for as long as it
  // is in the document.
  Element.prototype.getClientRects = function () {
    return (this.isConnected ? [1] : []) as unknown as DOMRectList
  }
  Element.prototype.animate = function () {
    pulsing.add(this.id)
    return { cancel: () => pulsing.delete(this.id) } as unknown as Animation
  }
  // Rebuilt for each test. The new page elements also make `noteTap` drop the taps remembered from
  // the test before.
  document.body.innerHTML = `
    <div class="page"><button id="covered"></button></div>
    <div class="page page-top">
      <nav><button id="tab"></button></nav>
      <button id="row"><i id="icon"></i></button>
      <div id="card" style="cursor: pointer"><p id="text"></p></div>
    </div>
    <div id="menu"><button id="item"></button></div>`
})
afterEach(() => { vi.useRealTimers() })

const tap = (...ids: string[]) => ids.forEach(id => noteTap({ target: document.getElementById(id), type: 'click' }))

it.each([
  ['the tapped button', ['icon'], 'row'],
  ['the whole card', ['text'], 'card'],
  ['the row whose menu has closed', ['row', 'item'], 'row'],
  ['nothing on a page that is covered by now', ['row', 'covered'], undefined],
  ['nothing for a tab', ['tab'], undefined],
])('shows by %s that a slow request was noticed', (_, ids, expected) => {
  tap(...ids)
  const end = pulseIfSlow()
  // Removed after the request has started: the visible element is looked up when the pulse begins,
  // so the search falls back from "item" to "row".
  document.getElementById('menu')?.remove()
  // The pulse is due 500 ms after the tap: nothing at 400, running at 600.
  vi.advanceTimersByTime(400)
  expect([...pulsing]).toEqual([])
  vi.advanceTimersByTime(200)
  expect([...pulsing]).toEqual(expected ? [expected] : [])
  end()
  expect([...pulsing]).toEqual([])
})

it.each<[string, number, 'before' | 'after' | undefined, number]>([
  ['that nobody has caused', 300, undefined, 0],
  ['for which the app shows a loading sign', 0, 'after', 0],
  ['while something else is loading since before', 0, 'before', 1],
])('a request %s', (_, later, shown, expected) => {
  vi.advanceTimersByTime(1000)
  // The browser may count from before the tap in both cases.
  const sign = { startTime: performance.now() - 50, effect: { getTiming: () => ({ iterations: Infinity }) } as unknown as AnimationEffect }
  signs = shown === 'before' ? [sign] : []
  tap('row')
  // `noteTap` has just recorded the running animations. A sign added now counts as new and
  // prevents the pulse; one from before is known and doesn't.
  signs = shown ? [sign] : []
  // 300 ms is beyond the 100 ms in which a request counts as caused by the tap.
  vi.advanceTimersByTime(later)
  pulseIfSlow()
  vi.advanceTimersByTime(2000)
  expect(pulsing.size).toBe(expected)
})
