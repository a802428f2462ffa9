async function isReplaced() {
  const entry = document.querySelector('script[type=module]')?.getAttribute('src') ?? ''
  const page = await fetch('/')
  return page.ok && !(await page.text()).includes(entry)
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
