import { onScopeDispose, reactive, ref } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { core } from '@/core'
import { onHide, usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { playVoice, type Voice } from '@/platform/voicePlayer'
import { voiceStates } from '@/shared/chat'
import type { ReadItem } from '../courses/items'

/** ms between two voice messages */
const GAP = 200

/** Plays the voice messages of a course one after the other, skipping those already played on this phone. */
export function useVoiceQueue(course: () => number, items: () => ReadItem[]) {
  const { isOnTop } = usePage()
  const playing = ref<ReadItem['id']>()
  /** The browser blocks sound until the member taps. */
  const isBlocked = ref(false)
  /** ids played since the page opened; the storage isn't reactive */
  const heard = reactive(new Set<ReadItem['id']>())
  let voice: Voice | undefined
  let next: ReadItem | undefined
  const gap = useDelay(() => next && play(next), GAP)

  const storageKey = (id: ReadItem['id']) => `gc_v_${course()}_${id}`
  const isHeard = ({ id }: ReadItem) => heard.has(id) || Boolean(storage.get(storageKey(id)))
  const queue = () => items().filter(({ type, body }) => type === 'voice' && body.url)

  function play(item: ReadItem) {
    const { id, body } = item
    if (!body.url)
      return
    gap.cancel()
    isBlocked.value = false
    voice = playVoice(body.url, {
      onEnd() {
        playing.value = undefined
        heard.add(id)
        storage.set(storageKey(id), 1)
        playNextAfter(id)
      },
      onStop: () => { playing.value = playing.value === id ? undefined : playing.value },
      onFail(reason) {
        playing.value = undefined
        isBlocked.value = reason === 'blocked'
        if (reason !== 'blocked')
          core.toast('无法播放语音')
      },
    })
    playing.value = id
  }

  /** Looks the position up by id, because the course may have been reloaded meanwhile. */
  function playNextAfter(id: ReadItem['id']) {
    const voices = queue()
    const place = voices.findIndex(item => item.id === id)
    next = place < 0 ? undefined : voices.slice(place + 1).find(item => !isHeard(item))
    if (next)
      gap.restart()
  }

  /** Starts with the first unplayed voice message, unless one is playing. */
  function start() {
    const first = queue().find(item => !isHeard(item))
    if (first && playing.value === undefined && isOnTop())
      play(first)
  }

  function stop() {
    gap.cancel()
    voice?.stop()
    voice = undefined
    playing.value = undefined
  }

  const stateOf = (item: ReadItem) => item.id === playing.value ? voiceStates.playing : isHeard(item) ? voiceStates.played : voiceStates.unread

  // Keeps playing while the app is in the background, but stops when another page covers this one.
  onHide(() => isOnTop() || stop())
  onScopeDispose(stop)

  return { isBlocked, play, start, stateOf }
}
