/** ms within which a first visit usually has its worker, and ms after which later ones look for a newer worker */
const FIRST_START = 5000
const UPDATE_DELAY = 3000

/** The worker is there, or won't come soon. */
export let workerReady: Promise<unknown> = Promise.resolve()

/**
 * Starts the worker that keeps the app's files for the next start. They come through it also if a connection dies; what
 * was asked for without it would wait for good, and so would every later `import` of it.
 */
export function startWorker(): void {
  const workers = navigator.serviceWorker as ServiceWorkerContainer | undefined
  const register = () => workers?.register('/worker.js').catch(console.warn)
  if (workers?.controller) {
    setTimeout(register, UPDATE_DELAY)
    return
  }
  workerReady = Promise.race([
    new Promise(resolve => workers?.addEventListener('controllerchange', resolve, { once: true })),
    new Promise(resolve => setTimeout(resolve, workers ? FIRST_START : 0)),
  ])
  void register()
}
