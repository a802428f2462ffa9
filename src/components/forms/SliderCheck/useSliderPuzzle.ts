import { computed, ref, shallowRef } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { makePuzzle, size } from './puzzle'

/** share of the track by which an arrow key moves the piece */
const STEP = 0.01
/** ms for which the result stays on the screen */
const OUTCOME_TIME = 600
/** accepted distance between the piece and its hole, in units of the drawing */
const TOLERANCE = 10

/** The state of the slider puzzle. The piece follows the finger and has to be released over its hole. */
export function useSliderPuzzle(succeed: () => void) {
  const puzzle = shallowRef(makePuzzle())
  const state = ref<'idle' | 'wrong' | 'right'>('idle')
  /** position of the piece, 0 to 1 */
  const moved = ref(0)
  const success = useDelay(succeed, OUTCOME_TIME)
  const renewal = useDelay(renew, OUTCOME_TIME)

  /** distance from the hole to the piece; negative while the piece is left of it */
  const beyond = computed(() => moved.value * (size.width - size.piece) - puzzle.value.left)
  const fits = computed(() => Math.abs(beyond.value) <= TOLERANCE)
  /** the hint for screen readers */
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
    const next = fits.value ? success : renewal
    next.restart()
  }

  /** Follows the pointer until it is released. `trackLength` is in px. */
  function drag(event: PointerEvent, trackLength: number) {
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
    handle.addEventListener('pointermove', ({ clientX }) => move((clientX - start) / trackLength), { signal })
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

  return { puzzle, state, moved, place, renew, check, drag, nudge }
}
