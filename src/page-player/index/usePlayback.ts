/*
 * Loads, plays and tracks the video in a single element. A new address or element starts `load`,
 * which cancels the one before it, resets the state and plays if wanted. From then on the
 * element's own events, through `listeners`, keep the state up to date. Hiding the page pauses
 * playback, and showing it again resumes what was playing.
 */
import { computed, nextTick, onScopeDispose, reactive, ref, toRefs, watch, type Ref } from 'vue'
import { onHide, onShow } from '@/platform/pages'
import { loadVideo, reloadStalled } from '@/platform/videos'

/** Playback in the page's only video element. */
export function usePlayback(video: Ref<HTMLVideoElement | null>, address: () => string, autoplay: () => boolean) {
  const state = reactive({
    /** The video is playing. */
    status: false,
    /** length in whole seconds, 0 until known */
    times: 0,
    curTime: 0,
    /** percent */
    progress: 0,
    waiting: false,
    broken: false,
  })
  const muted = ref(false)
  /** The browser blocks sound until the first touch. */
  const silenced = ref(false)
  let isHidden = false
  // Whether to play when the page shows again.
  let resumes = false
  let loading = new AbortController()

  /** If the page is hidden, playback starts when it shows again. */
  async function play() {
    if (isHidden) {
      resumes = true
      return
    }
    try {
      await video.value?.play()
    }
    catch (error) {
      // Only blocked sound leads to another try, and only once: with `silenced` already set, a
      // second refusal ends here.
      if ((error as Error).name !== 'NotAllowedError' || silenced.value)
        return
      silenced.value = true
      // Lets the view apply `silenced` to the element before the retry.
      await nextTick()
      await play()
    }
  }

  const pause = () => video.value?.pause()

  async function load(starts: boolean) {
    loading.abort()
    loading = new AbortController()
    const { signal } = loading
    Object.assign(state, { status: false, times: 0, curTime: 0, progress: 0, waiting: false, broken: false })
    if (!video.value)
      return
    try {
      await loadVideo(video.value, address(), signal)
    }
    catch (error) {
      console.error('The video did not load:', error)
      // A load that was cancelled for a newer one is not a broken video.
      state.broken = !signal.aborted
      return
    }
    if (starts && !signal.aborted)
      await play()
  }

  watch([address, video], () => load(autoplay()))
  onScopeDispose(() => loading.abort())

  function onTimeUpdate() {
    const { currentTime = 0, duration = 0 } = video.value ?? {}
    if (!state.times && Number.isFinite(duration))
      state.times = Math.floor(duration)
    // Progress moves at most once per whole second; at 0 it is still computed, so that playback
    // shows early.
    if (Math.floor(currentTime) === state.curTime && state.progress)
      return
    state.curTime = Math.floor(currentTime)
    state.progress = duration > 0 ? currentTime / duration * 100 : 0
  }

  /** `share`: part of the length, 0 to 1 */
  function seek(share: number) {
    if (!video.value || !state.times)
      return
    state.progress = share * 100
    // Half of a 91 s video gives 45.5, which is rounded down to 45.
    video.value.currentTime = Math.floor(state.times * share)
    void play()
  }

  onHide(() => {
    isHidden = true
    // Read before `pause()`, whose event sets the status to false.
    resumes = state.status
    pause()
  })
  onShow(() => {
    isHidden = false
    if (resumes)
      void play()
    resumes = false
  })

  const listeners = {
    play: () => state.status = true,
    playing: () => state.waiting = false,
    pause: () => state.status = false,
    waiting: () => state.waiting = true,
    stalled: reloadStalled,
    error: () => Object.assign(state, { status: false, waiting: false, broken: true }),
    timeupdate: onTimeUpdate,
    loadedmetadata: onTimeUpdate,
  }

  return { ...toRefs(state), muted, silenced, isSilent: computed(() => muted.value || silenced.value), play, pause, seek, retry: () => load(true), listeners }
}
