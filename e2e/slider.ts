import type { Page } from '@playwright/test'
import type { Site } from './fixtures'
import { SliderChecks } from '../server/signIn/slider/checks'
import { expect } from './fixtures'

/** Drags the piece of the slider check to where it belongs. */
export async function solveSlider(page: Page, site: Site) {
  const handle = page.getByRole('slider')
  await expect(page.locator('.piece')).toBeVisible()
  const { x, y, width } = (await handle.boundingBox())!
  const track = (await handle.locator('..').boundingBox())!
  const picture = (await page.locator('.picture').boundingBox())!
  const piece = (await page.locator('.piece').boundingBox())!
  const pictureWidth = await page.locator('.picture img').first().evaluate((image: HTMLImageElement) => image.naturalWidth)
  const way = site.app.use(SliderChecks).latest()! * picture.width / pictureWidth / (picture.width - piece.width) * (track.width - width)
  await page.mouse.move(x + 10, y + 10)
  await page.mouse.down()
  await page.mouse.move(x + 10 + way, y + 10, { steps: 8 })
  await page.mouse.up()
}
