import { onScopeDispose } from 'vue'

/**
 * For requests of which only the latest counts. `begin` gives a function that says, after each `await`, whether this
 * request is still the latest: a newer one, `cancel` and the end of the component make it stale.
 */
export function useLatestRequest() {
  let latest = 0

  function begin() {
    const own = ++latest
    return () => own === latest
  }

  function cancel() {
    latest++
  }

  onScopeDispose(cancel, true)
  return { begin, cancel }
}
