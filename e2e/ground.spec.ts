import { expect, test } from './fixtures'

test('asks for the configuration once, until the site reopens or is released anew', async ({ page, site }) => {
  const asked: string[] = []
  page.on('request', request => request.url().includes('r=appconfig') && asked.push(request.url()))
  const home = page.locator('.page-top')

  await page.goto('/')
  await expect(home).toBeVisible()
  await page.waitForLoadState('networkidle')
  expect(asked).toHaveLength(1)
  await page.reload()
  await expect(home).toBeVisible()
  await page.waitForLoadState('networkidle')
  expect(asked).toHaveLength(1)
})
