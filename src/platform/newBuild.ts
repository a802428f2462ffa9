async function isReplaced() {
  const files = [...document.querySelectorAll('script[type=module]')].map(script => script.getAttribute('src') ?? '')
  const reply = await fetch('/')
  const page = reply.ok ? await reply.text() : undefined
  // Chunks without changes keep their names, so all of them must still be listed.
  return page !== undefined && !files.every(file => page.includes(file))
}

/**
 * Reloads the app when the code of a page no longer exists because the server has a new build. The app then opens on
 * the current page.
 */
export function restartForNewBuild(): void {
  addEventListener('vite:preloadError', async () => {
    if (await isReplaced().catch(() => false))
      location.reload()
  })
}
