/*
 * Plays voices through a fake audio element and records what each one's listener hears. The player
 * keeps its element and the current voice in module variables, so every test imports a fresh copy
 * after `Audio` has been replaced. The tests fire the element's events by hand, also late ones
 * that no longer belong to a voice.
 */
import { beforeEach, expect, it, vi } from 'vitest'

/** Simulates the audio element; the test triggers its events. */
class Speaker extends EventTarget {
  static all: Speaker[] = []
  src = ''
  ended = false
  play = vi.fn(() => Promise.resolve())
  /**
   * Reports at once, even while a voice is being closed; the player must have dropped its
   * listeners before it pauses.
   */
  pause = vi.fn(() => this.tell('pause'))
  load = vi.fn()
  constructor() {
    super()
    Speaker.all.push(this)
  }

  removeAttribute() { this.src = '' }
  tell(event: string) { this.dispatchEvent(new Event(event)) }
}

beforeEach(() => {
  vi.resetModules()
  Speaker.all = []
  vi.stubGlobal('Audio', Speaker)
})

function listener() {
  const heard: string[] = []
  const hear = (event: string) => () => { heard.push(event) }
  return { heard, events: { onPlay: hear('play'), onPause: hear('pause'), onEnd: hear('end'), onStop: hear('stop'), onFail: (reason: string) => { heard.push(reason) } } }
}

it('reports only its own events to each voice', async () => {
  const { playVoice } = await import('./voicePlayer')
  const [first, second] = [listener(), listener()]
  const voice = playVoice('one', first.events)
  const speaker = Speaker.all[0]!
  speaker.tell('playing')
  voice.pause()
  voice.resume()
  speaker.tell('playing')

  const next = playVoice('two', second.events)
  speaker.tell('playing')
  // The first voice has been replaced, so its controls must not touch the element that the second
  // one is using.
  voice.pause()
  voice.resume()
  voice.stop()
  // A browser sets `ended` before it sends the last "pause", which must not be heard as a pause.
  speaker.ended = true
  speaker.tell('pause')
  speaker.tell('ended')
  speaker.tell('error')
  // The voice has already ended, so this adds no "stop" to its list.
  next.stop()
  expect(first.heard).toEqual(['play', 'pause', 'play', 'stop'])
  expect(second.heard).toEqual(['play', 'end'])
  expect(Speaker.all).toHaveLength(1)
})

it('distinguishes a start that needs a touch from a file that can\'t be played', async () => {
  const { playVoice } = await import('./voicePlayer')
  const [blocked, broken] = [listener(), listener()]
  // Creates the shared element, so that its `play` can be made to fail before the first real voice
  // starts.
  playVoice('none', { onStop: () => {} }).stop()
  const speaker = Speaker.all[0]!
  speaker.play.mockRejectedValueOnce(new DOMException('', 'NotAllowedError'))
  playVoice('one', blocked.events)
  await vi.waitFor(() => expect(blocked.heard).toEqual(['blocked']))
  playVoice('two', broken.events)
  speaker.tell('error')
  expect(broken.heard).toEqual(['unplayable'])
})
