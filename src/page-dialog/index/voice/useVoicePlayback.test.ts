/*
 * Tests the playback of voice messages with a simulated player. Nothing is played: the mock of
 * `playVoice` records each call, and the tests fire the recorded events themselves to move a
 * message through its states. Each test starts with the same four messages.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { type VoiceEvents, playVoice } from '@/platform/voicePlayer'
import { type ChatMessage, voiceStates } from '@/shared/chat'
import { newConversation } from '../conversation/newConversation'
import type { Messages } from '../conversation/useMessages'
import { useVoicePlayback } from './useVoicePlayback'

/**
 * One object serves all recordings, so a call to `pause` or `resume` doesn't show which voice
 * message it was for.
 */
const player = { pause: vi.fn(), resume: vi.fn(), stop: vi.fn() }
vi.mock('@/platform/voicePlayer', () => ({ playVoice: vi.fn() }))

let voices: { address: string, events: VoiceEvents }[]
let chat: ReturnType<typeof newConversation>
let tap: (id: number) => Promise<void>

const { unread, playing, played, paused } = voiceStates
const states = () => chat.data.messages.map(({ special }) => special.value)

beforeEach(async () => {
  vi.useFakeTimers()
  voices = []
  // Adds one entry per started playback, so the length of `voices` also proves that no further one
  // was started.
  vi.mocked(playVoice).mockReset().mockImplementation((address, events = {}) => (voices.push({ address, events }), player))
  vi.spyOn(core, 'get').mockResolvedValue({ type: 'success' })
  chat = reactive({ ...newConversation(), owner: 1 })
  const voice = (id: number, uid: number, value: number, message = `https://a.test/${id}`) => ({ id, uid, highmode: 5, message, special: { type: 'normal', value } }) as ChatMessage
  // Message 2 is the member's own and 3 has been played, so 4 is the next unread one after 1. Its
  // address is only a path, unlike the others.
  chat.data.messages = [voice(1, 2, unread), voice(2, 1, played), voice(3, 2, played), voice(4, 2, unread, 'a/4.mp3')]
  let playback!: ReturnType<typeof useVoicePlayback>
  // Supplies only the members of `Messages` listed here. The cast hides this from the type check,
  // so a composable that starts using another member fails only when the tests run.
  await openTestPage({ setup: () => { playback = useVoicePlayback({ chat, isOwners: () => true, findRow: (isIt: () => boolean) => chat.data.messages.find(isIt), DialogCache: vi.fn() } as unknown as Messages) }, render: () => null })
  tap = async (id) => {
    playback.doAudioPlay({ message: chat.data.messages.find(message => message.id === id)! })
    await flushPromises()
  }
})

it('continues with the next unread voice message, and asks the server for its address', async () => {
  // The second address expected below comes from this reply and not from the stored path.
  vi.spyOn(core, 'post').mockResolvedValue({ type: 'success', message: { id: 4, highmode: 5, message: 'https://a.test/4' } })
  await tap(1)
  voices[0]!.events.onPlay?.()
  expect(states()).toEqual([playing, played, played, unread])
  voices[0]!.events.onEnd?.()
  await flushPromises()
  expect(voices.map(({ address }) => address)).toEqual(['https://a.test/1', 'https://a.test/4'])
  voices[1]!.events.onPlay?.()
  // No unread message follows, so the number of playbacks stays at two.
  voices[1]!.events.onEnd?.()
  await flushPromises()
  expect([states(), voices.length]).toEqual([[played, played, played, played], 2])
})

it('pauses and resumes with a tap, and ignores events of the previous voice message after another was started', async () => {
  await tap(3)
  const [first] = voices
  first!.events.onPlay?.()
  await tap(3)
  expect(player.pause).toHaveBeenCalled()
  first!.events.onPause?.()
  expect(states()[2]).toBe(paused)
  await tap(3)
  expect(player.resume).toHaveBeenCalled()
  await tap(1)
  // Late events of message 3: neither may change a state or start a third playback, as message 1
  // is the current one now.
  first!.events.onEnd?.()
  first!.events.onFail?.('unplayable')
  expect([states(), voices.length]).toEqual([[unread, played, played, unread], 2])
})

it('gives up on a voice message that never starts, and leaves it unread', async () => {
  const toast = vi.spyOn(core, 'toast').mockReturnValue()
  await tap(1)
  // No `onPlay` has arrived by then, which counts as a failure.
  vi.advanceTimersByTime(12_000)
  expect(toast).toHaveBeenCalledWith('播放失败，请重试')
  // An event after giving up must not mark the message as playing.
  voices[0]!.events.onPlay?.()
  expect(states()).toEqual([unread, played, played, unread])
})
