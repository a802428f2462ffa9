/** ms of work after which the browser gets time to draw and to react to touches */
const SLICE = 8

export const yieldToBrowser = () => new Promise(resolve => setTimeout(resolve))

/** For long work in small steps: await the returned function after each step. It only waits when a slice is used up. */
export function timeSlices(): () => Promise<void> {
  let since = performance.now()
  return async () => {
    if (performance.now() - since <= SLICE)
      return
    await yieldToBrowser()
    since = performance.now()
  }
}
