import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { makePuzzle, size } from './puzzle'

/** how far an arrow key moves the piece, in parts of the way */
const STEP = 0.01
/** of the picture, by which a finger may miss */
const TOLERANCE = 10

/** The puzzle of the slider check: the piece follows the finger and has to be let go over its hole. */
export function useSliderPuzzle(succeed: () => void) {
  const puzzle = shallowRef(makePuzzle())
  const state = ref<'idle' | 'wrong' | 'right'>('idle')
  /** of the whole way, 0 to 1 */
  const moved = ref(0)
  let outcome: ReturnType<typeof setTimeout> | undefined

  /** how far the piece is beyond its hole */
  const beyond = computed(() => moved.value * (size.width - size.piece) - puzzle.value.left)
  const fits = computed(() => Math.abs(beyond.value) <= TOLERANCE)
  /** for who can't see it */
  const place = computed(() => fits.value ? '已对准缺口' : beyond.value < 0 ? '缺口在右边' : '缺口在左边')

  function renew() {
    puzzle.value = makePuzzle()
    moved.value = 0
    state.value = 'idle'
  }

  function check() {
    if (!moved.value || state.value !== 'idle')
      return
    state.value = fits.value ? 'right' : 'wrong'
    // A moment to see the outcome.
    outcome = setTimeout(fits.value ? succeed : renew, 600)
  }

  /** From where the finger went down; `way` is the length of the track in px. */
  function drag(event: PointerEvent, way: number) {
    if (state.value !== 'idle')
      return
    const handle = event.currentTarget as HTMLElement
    const start = event.clientX
    const stop = new AbortController()
    const { signal } = stop
    const end = () => {
      stop.abort()
      check()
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

  onScopeDispose(() => clearTimeout(outcome))
  return { puzzle, state, moved, place, renew, check, drag, nudge }
}
