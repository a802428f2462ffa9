import { request } from './http'
import { hideToast, showModal } from './ui'

/** What a restart would end or lose, such as "通话会结束"; nothing at the moment if it isn't a text. */
type Loss = () => string | false

const losses = new Set<Loss>()
let writes = 0

/** From now on the member is asked before a restart that would cost something. Returns the end of it. */
export function askBeforeRestart(loss: Loss): () => void {
  losses.add(loss)
  return () => losses.delete(loss)
}

/** Lets a restart wait until what is being written has an answer. Returns the end of it. */
export function delayRestart(): () => void {
  writes++
  return () => { writes-- }
}

/** Reloads the app, because the code of a page could not be loaded and browsers may not ask for it again. */
export async function restart(): Promise<void> {
  // One request may lead to the next, as a payment does.
  while (writes)
    await new Promise(resolve => setTimeout(resolve, 300))
  const costs = new Set([...losses].map(loss => loss()).filter(Boolean))
  if (costs.size) {
    // It says that something has failed, and would cover the question.
    hideToast()
    const content = `重新加载后才能使用这项功能，但${[...costs].join('，')}。`
    if (!(await showModal({ title: '应用需要重新加载', content, confirmText: '重新加载', cancelText: '稍后' })).confirmed)
      return
  }
  location.reload()
}

async function isReplaced() {
  const files = [...document.querySelectorAll('script[type=module]')].map(script => script.getAttribute('src') ?? '')
  // Unlike `fetch`, it gets over a dead connection.
  const { status, data: page } = await request({ url: `${location.origin}/`, dataType: 'text', onlyReads: true })
  // Chunks without changes keep their names, so all of them must still be listed.
  return status === 200 && !files.every(file => String(page).includes(file))
}

/**
 * Restarts the app when the code of a page no longer exists because the server has a new build. The app then opens on
 * the current page.
 */
export function restartForNewBuild(): void {
  let isRestarting = false
  addEventListener('vite:preloadError', async () => {
    if (isRestarting)
      return
    isRestarting = true
    if (await isReplaced().catch(() => false))
      await restart()
    isRestarting = false
  })
}
