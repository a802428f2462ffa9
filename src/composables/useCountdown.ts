import { useIntervalFn } from '@vueuse/core'
import { computed, ref } from 'vue'

/**
 * Counts down the seconds until an action is allowed again. It uses the clock, so it stays right when the phone has
 * been asleep.
 */
export function useCountdown() {
  const until = ref(0)
  const now = ref(Date.now())
  const remaining = computed(() => Math.max(0, Math.ceil((until.value - now.value) / 1000)))

  const clock = useIntervalFn(() => {
    now.value = Date.now()
    if (!remaining.value)
      clock.pause()
  }, 1000, { immediate: false })

  function restart(seconds = 0) {
    now.value = Date.now()
    until.value = now.value + Math.max(0, seconds) * 1000
    clock.resume()
  }

  return { remaining, restart }
}
