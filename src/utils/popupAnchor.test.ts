/*
 * Checks the placement in a window of 400 by 800 pixels with the default popup width of 160.
 */
import { expect, it } from 'vitest'
import { computePopupAnchor } from './popupAnchor'

const screen = { windowHeight: 800, screenWidth: 400, CustomBar: 74, isH5: false }

// Above: 800 - 300 - 74 + 15 = 441. Below: 800 - 70 - 110 - 20 = 600. At the edge, 380 + 10 - 80 =
// 310 is limited to 400 - 160 = 240.
it.each([
  ['above its element', { left: 180, top: 300, bottom: 340, width: 40 }, { left: 120, bottom: 441, extra: '' }],
  ['below an element near the top', { left: 180, top: 30, bottom: 70, width: 40 }, { left: 120, bottom: 600, extra: 'popup' }],
  ['inside the right edge', { left: 380, top: 300, bottom: 340, width: 20 }, { left: 240, bottom: 441, extra: '' }],
])('a popup opens %s', (_, rect, anchor) => expect(computePopupAnchor(rect, screen)).toEqual(anchor))
