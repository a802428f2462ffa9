/*
 * Drives one play button from the player's callbacks. `toggle` never sets the state itself: it
 * pauses, resumes or starts according to the state that the callbacks last reported. The end, a
 * stop and a failure all lead back to `played`, from which the next click starts anew with the
 * current address.
 */
import { onScopeDispose, ref } from 'vue'
import { core } from '@/core'
import { onHide } from '@/platform/pages'
import { playVoice, type Voice } from '@/platform/voicePlayer'
import { voiceStates } from '@/shared/chat'

/** Plays a single voice message outside its conversation, in a forwarded record or among the member's favourites. */
export function useVoice(address: () => string) {
  const state = ref<number>(voiceStates.played)
  let voice: Voice | undefined

  const reset = () => { state.value = voiceStates.played }

  function toggle() {
    if (state.value === voiceStates.playing)
      return voice?.pause()
    if (state.value === voiceStates.paused)
      return voice?.resume()
    voice = playVoice(address(), {
      onPlay: () => { state.value = voiceStates.playing },
      onPause: () => { state.value = voiceStates.paused },
      onEnd: reset,
      onStop: reset,
      onFail() {
        reset()
        core.toast('播放失败，请重试')
      },
    })
  }

  const stop = () => voice?.stop()
  // Playback must not outlive the page's visibility or the component; before the first click there
  // is no voice and `stop` does nothing.
  onHide(stop)
  onScopeDispose(stop)

  return { state, toggle }
}
