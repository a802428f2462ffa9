import { ref } from 'vue'

/** Runs an action only once at a time, for example a submit button: further calls of `runExclusive` do nothing until it has ended. */
export function useBusy() {
  const busy = ref(false)

  async function runExclusive<Result>(work: () => Promise<Result>): Promise<Result | undefined> {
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

  return { busy, runExclusive }
}
