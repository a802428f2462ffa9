/** ms that a first visit waits at most for its worker, and ms after which later ones look for a newer worker */
const FIRST_START = 5000
const UPDATE_DELAY = 3000

/** The worker is there, or won't come soon. */
export let workerReady: Promise<unknown> = Promise.resolve()

async function takeControl(workers: ServiceWorkerContainer) {
  const isControlled = new Promise(resolve => workers.addEventListener('controllerchange', resolve, { once: true }))
  const { active } = await workers.register('/worker.js')
  // A reload without any cache also passes by the worker, which stays aside then.
  if (!active)
    await isControlled
}

/**
 * Starts the worker that keeps the app's files for the next start. They come through it also if a connection dies; what
 * was asked for without it would wait for good, and so would every later `import` of it.
 */
export function startWorker(): void {
  const workers = navigator.serviceWorker as ServiceWorkerContainer | undefined
  if (workers?.controller)
    setTimeout(() => workers.register('/worker.js').catch(console.warn), UPDATE_DELAY)
  else if (workers)
    workerReady = Promise.race([takeControl(workers).catch(console.warn), new Promise(resolve => setTimeout(resolve, FIRST_START))])
}
