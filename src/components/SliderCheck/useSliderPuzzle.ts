import { computed, onMounted, onUnmounted, ref, shallowRef } from 'vue'
import { core } from '@/core'
import type { SliderPuzzle } from './record'

/** how far an arrow key moves the piece, in parts of the way */
const STEP = 0.01

/** The puzzle of the slider check: the piece follows the finger, and the server says whether it is in its place. */
export function useSliderPuzzle(authkey: () => string | undefined, succeed: () => void) {
  const puzzle = shallowRef<SliderPuzzle>()
  const failed = ref(false)
  const state = ref<'idle' | 'checking' | 'wrong' | 'right'>('idle')
  /** of the whole way, 0 to 1 */
  const moved = ref(0)
  let open = true

  const left = computed(() => puzzle.value ? Math.round(moved.value * (puzzle.value.width - puzzle.value.size)) : 0)

  async function load() {
    failed.value = false
    try {
      const reply = await core.get<SliderPuzzle>('auth/slider', { authkey: authkey() }, { quiet: true })
      failed.value = core.isServerReply(reply)
      puzzle.value = failed.value ? undefined : reply
    }
    catch {
      failed.value = true
    }
    moved.value = 0
    state.value = 'idle'
  }

  async function check() {
    if (!moved.value || state.value !== 'idle')
      return
    state.value = 'checking'
    const reply = await core.post('auth/slider', { authkey: authkey(), id: puzzle.value?.id, left: left.value }).catch(() => undefined)
    if (!open)
      return
    // Without an answer nobody knows whether it fits, and the member has heard of the network.
    if (reply === undefined) {
      await load()
      return
    }
    state.value = core.isSuccess(reply) ? 'right' : 'wrong'
    // A moment to see the outcome.
    setTimeout(() => open && (state.value === 'right' ? succeed() : load()), 600)
  }

  /** From where the finger went down; `way` is the length of the track in px. */
  function drag(event: PointerEvent, way: number) {
    if (state.value !== 'idle' || !puzzle.value)
      return
    const handle = event.currentTarget as HTMLElement
    const start = event.clientX
    const stop = new AbortController()
    const { signal } = stop
    const end = () => {
      stop.abort()
      void check()
    }
    handle.setPointerCapture(event.pointerId)
    handle.addEventListener('pointermove', ({ clientX }) => move((clientX - start) / way), { signal })
    handle.addEventListener('pointerup', end, { signal })
    handle.addEventListener('pointercancel', end, { signal })
  }

  function move(to: number) {
    moved.value = Math.min(1, Math.max(0, to))
  }

  function nudge(direction: 1 | -1) {
    if (state.value === 'idle')
      move(moved.value + direction * STEP)
  }

  onMounted(load)
  onUnmounted(() => open = false)
  return { puzzle, failed, state, moved, left, load, check, drag, nudge }
}
