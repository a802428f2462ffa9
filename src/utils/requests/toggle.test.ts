import { beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { toggle } from './toggle'

/** What the member does and what becomes of it: the request arrives or not, its answer and the present state, too. */
type Line = 'good' | 'lost' | 'broken' | 'lost, then offline' | 'offline'

let line: Line
/** on the server, and as the page shows it */
let stored: boolean
let shown: boolean

beforeEach(() => {
  stored = shown = false
  vi.spyOn(core, 'get').mockImplementation(async () => {
    if (line.startsWith('lost') || line === 'good')
      stored = !stored
    if (line !== 'good')
      throw new CallFailed('network')
    return { type: 'success' }
  })
})

async function load() {
  if (line.endsWith('offline'))
    throw new CallFailed('network')
  return shown = stored
}

const tap = (place: string) => toggle(place, {}, { isOn: shown, load }).then(reply => reply && (shown = !shown), () => {})

it.each<[string, Line[], boolean]>([
  ['switches on and off', ['good', 'good'], false],
  ['shows what was switched on without an answer', ['lost'], true],
  ['switches that off again on purpose', ['lost', 'good'], false],
  ['leaves what never arrived', ['broken'], false],
  ['sends that again', ['broken', 'good'], true],
  ['doesn’t undo what it couldn’t look up', ['lost, then offline', 'good'], true],
  ['looks it up at every tap', ['lost, then offline', 'offline', 'good'], true],
  ['sends what the later look-up doesn’t find', ['offline', 'good'], true],
])('%s', async (place, lines, expected) => {
  for (line of lines)
    await tap(place)
  expect([stored, shown]).toEqual([expected, expected])
})

it('takes a second tap before the answer for a slip', async () => {
  line = 'good'
  await Promise.all([tap('twice'), tap('twice')])
  expect(stored).toBe(true)
})
