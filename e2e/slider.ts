/*
 * Measures the parts of the check on screen and turns the distance to the hole into a drag of the
 * handle.
 */
import type { Page } from '@playwright/test'

/** Solves the slider check by dragging the piece onto its hole. */
export async function solveSlider(page: Page) {
  const handle = page.getByRole('slider')
  const box = async (name: string) => (await page.locator(name).boundingBox())!
  const { x, y, width } = (await handle.boundingBox())!
  const track = (await handle.locator('..').boundingBox())!
  const [picture, piece, hole] = [await box('.picture'), await box('.piece'), await box('.hole')]
  // Piece and handle have different room to move, so the distance is scaled. With a picture of
  // 300, a piece of 50, a track of 240, a handle of 40 and a hole 120 in, the way is 120 / 250 *
  // 200 = 96.
  const way = (hole.x - picture.x) / (picture.width - piece.width) * (track.width - width)
  await page.mouse.move(x + 10, y + 10)
  await page.mouse.down()
  await page.mouse.move(x + 10 + way, y + 10, { steps: 8 })
  await page.mouse.up()
}
