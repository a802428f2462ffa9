/*
 * Checks that the app still starts and opens its pages when its files can't be had in the usual
 * way. Each test first loads the app normally through the `member` fixture, then cuts off one
 * source: the server's answers, the browser's cache, or a part of the running build. It then waits
 * for the topmost page to show something, with long timeouts because the app first has to stop
 * waiting for what never comes.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

const top = (page: Page) => page.locator('.page-top')

test('starts with the kept build while the server takes connections but never answers', async ({ member, line }) => {
  const lin = await member(1, line.url)
  line.isDead = true
  line.swallow()
  // Waits only for the commit, as the load event may not come while requests hang.
  await lin.reload({ waitUntil: 'commit' })
  await expect(top(lin).locator('[data-key]').first()).toBeVisible({ timeout: 15_000 })
})

test('opens a page although the connection for its code is dead, also on the first visit', async ({ member, line }) => {
  const lin = await member(1, line.url)
  // Lets the first start finish its loading, so that the dead connection hits what the tap asks
  // for.
  await lin.waitForLoadState('networkidle')
  line.swallow()
  await top(lin).getByRole('button', { name: '更多' }).tap()
  await lin.getByText('发起群聊').tap()
  await expect(top(lin)).not.toHaveAttribute('data-path', 'pages/index/index', { timeout: 20_000 })
})

test('starts although the browser never gives out the kept files', async ({ member }) => {
  const lin = await member(1)
  // Runs inside the service worker, so its own `Cache` hangs and not that of the page.
  await lin.context().serviceWorkers()[0]!.evaluate(() => {
    Cache.prototype.match = () => new Promise(() => {})
  })
  await lin.reload({ waitUntil: 'commit' })
  await expect(top(lin).locator('[data-key]').first()).toBeVisible({ timeout: 20_000 })
})

test.describe('after a new build', () => {
  // What the worker answers can't be changed by a route.
  test.use({ contextOptions: { serviceWorkers: 'block' } })

  test('asks before the restart that a part of an unsaved form needs', async ({ member, site, consoleErrors }) => {
    consoleErrors.allow('Unable to preload')
    const lin = await member(1)
    await lin.goto('/#/page-album/post')
    await top(lin).getByLabel('动态内容').fill('写了很久的一段话')
    // The part is gone and the start page names another script, which is how a new build looks to
    // the running app.
    await lin.route(/assets\/PlaceChooser/, route => route.fulfill({ status: 404 }))
    await lin.route(`${site.url}/`, route => route.fulfill({ contentType: 'text/html', body: '<script src="/assets/new.js">' }))
    await top(lin).getByText('所在位置').tap()
    await lin.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
    const question = lin.getByRole('dialog').filter({ hasText: '写好的内容会丢失' })
    await question.getByRole('button', { name: '稍后' }).tap()
    await expect(top(lin).getByLabel('动态内容')).toHaveValue('写了很久的一段话')
  })
})
