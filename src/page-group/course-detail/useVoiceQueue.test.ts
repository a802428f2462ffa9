/*
 * Tests the voice queue without sound. playVoice is mocked to record each address with its events,
 * so a test ends or fails a voice message by calling onEnd or onFail itself, and fake timers
 * control the gap between two messages. Storage is reset before each test, with item 2 of course 8
 * marked as played.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { storage } from '@/platform/storage'
import { openTestPage } from '@/platform/testing'
import { playVoice, type VoiceEvents } from '@/platform/voicePlayer'
import { voiceStates } from '@/shared/chat'
import { normalizeItems } from '../courses/items'
import { useVoiceQueue } from './useVoiceQueue'

const player = { pause: vi.fn(), resume: vi.fn(), stop: vi.fn() }
vi.mock('@/platform/voicePlayer', () => ({ playVoice: vi.fn() }))

/**
 * Item 3 has no address and item 4 is text, so with item 2 already played only 1 and 5 are left
 * for the queue.
 */
const items = normalizeItems([
  { id: 1, type: 'voice', body: 'a/1' },
  { id: 2, type: 'voice', body: 'a/2' },
  { id: 3, type: 'voice', body: {} },
  { id: 4, type: 'text', body: '四' },
  { id: 5, type: 'voice', body: 'a/5' },
])

let voices: { address: string, events: VoiceEvents }[]
let queue: ReturnType<typeof useVoiceQueue>
let page: Awaited<ReturnType<typeof openTestPage>>
beforeEach(async () => {
  vi.useFakeTimers()
  voices = []
  player.stop.mockReset()
  vi.mocked(playVoice).mockReset().mockImplementation((address, events = {}) => (voices.push({ address, events }), player))
  storage.clear()
  storage.set('gc_v_8_2', 1)
  page = await openTestPage({ setup: () => { queue = useVoiceQueue(() => 8, () => items) }, render: () => null })
})

const played = () => voices.map(({ address }) => address)

it('continues after a pause with the next voice message not yet played on this phone', () => {
  queue.start()
  voices[0]!.events.onEnd?.()
  expect([storage.get('gc_v_8_1'), played()]).toEqual([1, ['a/1']])
  vi.advanceTimersByTime(200)
  expect(played()).toEqual(['a/1', 'a/5'])
  // Items 3 and 4 count as unread although they are never queued: stateOf looks only at what is
  // playing or was heard, not at the type.
  expect(items.map(queue.stateOf)).toEqual([voiceStates.played, voiceStates.played, voiceStates.unread, voiceStates.unread, voiceStates.playing])
  voices[1]!.events.onEnd?.()
  vi.advanceTimersByTime(1000)
  queue.start()
  expect(played()).toHaveLength(2)
})

it('stops when the page closes, also between two voice messages', () => {
  queue.start()
  voices[0]!.events.onEnd?.()
  // The gap timer is pending at this point. Closing the page must cancel it, or a/5 would start.
  page.unmount()
  vi.advanceTimersByTime(1000)
  expect(played()).toEqual(['a/1'])
})

it('waits for a tap when the browser blocks autoplay, and reports unplayable files', () => {
  const toast = vi.spyOn(core, 'toast').mockReturnValue(undefined)
  queue.start()
  voices[0]!.events.onFail?.('blocked')
  expect([queue.isBlocked.value, toast.mock.calls]).toEqual([true, []])
  queue.start()
  voices[1]!.events.onFail?.('unplayable')
  vi.advanceTimersByTime(1000)
  // A failed message isn't stored as played and doesn't lead on to the next one, so the second
  // start tries a/1 again.
  expect([queue.isBlocked.value, toast.mock.calls, played(), storage.get('gc_v_8_1')]).toEqual([false, [['无法播放语音']], ['a/1', 'a/1'], undefined])
})
