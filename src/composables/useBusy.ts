import { ref } from 'vue'

/** For what may run only once at a time, such as a tap that posts something: another one meanwhile does nothing. */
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
