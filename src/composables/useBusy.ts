import { ref } from 'vue'

/** Runs an action only once at a time, for example a submit button: calls of `alone` during a running one do nothing. */
export function useBusy() {
  const busy = ref(false)

  async function alone<Result>(work: () => Promise<Result>): Promise<Result | undefined> {
    if (busy.value)
      return undefined
    busy.value = true
    try {
      return await work()
    }
    finally {
      busy.value = false
    }
  }

  return { busy, alone }
}
