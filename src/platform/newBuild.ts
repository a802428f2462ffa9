async function isReplaced() {
  const files = [...document.querySelectorAll('script[type=module]')].map(script => script.getAttribute('src') ?? '')
  const reply = await fetch('/')
  const page = reply.ok ? await reply.text() : undefined
  // Some files are the same in every build.
  return page !== undefined && !files.every(file => page.includes(file))
}

/**
 * A page's code loads when it is first opened. Once a new build has taken the place of the running one, that file
 * is gone for good, and only a fresh start helps. The app then opens on the present page.
 */
export function restartForNewBuild(): void {
  addEventListener('vite:preloadError', async () => {
    if (await isReplaced().catch(() => false))
      location.reload()
  })
}
