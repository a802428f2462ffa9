import { onScopeDispose } from 'vue'

/** One timer that ends with its component. */
export function useDelay(run: () => void, delay: number) {
  let timer: ReturnType<typeof setTimeout> | undefined

  function cancel() {
    clearTimeout(timer)
    timer = undefined
  }

  function start() {
    timer = setTimeout(() => {
      timer = undefined
      run()
    }, delay)
  }

  onScopeDispose(cancel)
  return {
    /** the wait begins again with every call */
    restart: () => { cancel(); start() },
    /** a wait that has begun goes on */
    ensure: () => { if (timer === undefined) start() },
    cancel,
  }
}
