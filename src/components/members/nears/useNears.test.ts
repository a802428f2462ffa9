/*
 * Checks which server calls the list of nearby members makes, and in which order. Mocked ask and
 * post calls record their routes in one array; splice(0) reads and empties it, so an expectation
 * covers only the calls since the last one.
 */
import { enableAutoUnmount, flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { useNears } from './useNears'

enableAutoUnmount(afterEach)

let nears: ReturnType<typeof useNears>
let sent: string[]
const nearDone = vi.fn()

beforeEach(() => {
  sent = []
  // As these replies deny a known position, a reload goes on to send one unless the member has
  // left the list.
  vi.spyOn(core, 'ask').mockImplementation(async (route) => {
    sent.push(route)
    return { members: [], gender: 0, hasPosition: false }
  })
  vi.spyOn(core, 'post').mockImplementation(async (route) => {
    sent.push(route)
    return { type: 'success', message: '' }
  })
  vi.spyOn(core, 'getpos').mockResolvedValue({ lat: 30, lng: 120, expireAt: Date.now() + 1000 })
  vi.spyOn(core, 'confirm').mockResolvedValue(true)
})

async function open(uid: number) {
  core.userinfo = { ...core.userinfo, uid }
  // The composable uses the current page and sets watchers, so it has to run in the setup of a
  // mounted page.
  await openTestPage({ setup: () => {
    nears = useNears({}, nearDone)
    return () => undefined
  } }, {}, { path: 'page-ranking/nearby' })
  await flushPromises()
}

it('sends the position once, and never after the member has left the list', async () => {
  await open(1)
  expect(sent.splice(0)).toEqual(['ranking/nears', 'member/position', 'ranking/nears'])
  // Once for the list loaded without a position, and once for the one after it was sent.
  expect(nearDone).toHaveBeenCalledTimes(2)

  await nears.doClearExit()
  await nears.reload()
  expect(sent.splice(0)).toEqual(['ranking/nearby', 'ranking/nears'])
  await nears.enter()
  expect(sent.splice(0)).toEqual(['member/position', 'ranking/nears'])
})

it('loads nothing for a visitor before the phone has given a position', async () => {
  // Without a uid or a known position reload skips the list, and without a position from the phone
  // locate ends before it asks for one.
  vi.mocked(core.getpos).mockResolvedValueOnce(undefined)
  await open(0)
  expect([sent.splice(0), nears.locating.value]).toEqual([[], false])
  await nears.reload()
  expect(sent.splice(0)).toEqual(['member/position', 'ranking/nears'])
})

it('keeps the gender that was chosen while an earlier request was running', async () => {
  await open(1)
  const { list, selector } = nears
  let answer = (_reply: object) => {}
  vi.mocked(core.ask).mockReturnValueOnce(new Promise(resolve => answer = resolve)).mockResolvedValueOnce({ members: [], gender: 2, hasPosition: true })
  // Requested with gender 0 and left pending until gender 2 has been chosen and answered; its late
  // reply must not undo that choice.
  const early = list.refresh()
  selector.gender = 2
  await list.reset()
  answer({ members: [], gender: 0, hasPosition: true })
  await early
  expect(selector.gender).toBe(2)
})
