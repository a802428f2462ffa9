import { useIntervalFn } from '@vueuse/core'
import { computed, ref } from 'vue'
import { twoDigits } from '@/core/texts'
import { toInteger } from '@/core/values'

/** Counts down to the moment at which the member may go on, also when the phone has slept meanwhile. */
export function useRest() {
  const until = ref(0)
  const now = ref(Date.now())
  const restRemaining = computed(() => Math.max(0, Math.ceil((until.value - now.value) / 1000)))
  const restText = computed(() => `${twoDigits(Math.floor(restRemaining.value / 60))}:${twoDigits(restRemaining.value % 60)}`)

  const clock = useIntervalFn(() => {
    now.value = Date.now()
    if (!restRemaining.value)
      clock.pause()
  }, 1000, { immediate: false })

  function startRestCountdown(seconds: unknown) {
    now.value = Date.now()
    until.value = now.value + Math.max(0, toInteger(seconds)) * 1000
    clock.resume()
  }

  return { restRemaining, restText, startRestCountdown }
}
