/*
 * Checks the crop arithmetic with small numbers that can be followed by hand.
 */
import { expect, it } from 'vitest'
import { visiblePart, clampView, outputOf, zoomView } from './geometry'

// A negative or zero size counts as missing: -5 x 10 gives ratio 1, and with output 0 the width
// falls back to 1024. A width of 5000 is capped at 2048.
it.each([
  [192, 0, 1024, { ratio: 1, width: 192 }],
  [300, 200, 1024, { ratio: 1.5, width: 300 }],
  [0, 0, 5000, { ratio: 1, width: 2048 }],
  [-5, 10, 0, { ratio: 1, width: 1024 }],
])('crop %j x %j, output %j', (width, height, output, result) => expect(outputOf(width, height, output)).toEqual(result))

it('cuts out the part inside the frame', () => {
  const picture = { width: 400, height: 200 }
  const frame = { width: 100, height: 100 }
  // Scale 0 is raised to max(100/400, 100/200) = 0.5, so the frame shows 200 px of the picture's
  // width, starting at (400 - 200) / 2 = 100.
  const whole = clampView({ scale: 0, x: 0, y: 0 }, picture, frame)
  expect(visiblePart(whole, picture, frame)).toEqual({ left: 100, top: 0, width: 200, height: 200 })

  const pulled = clampView({ ...whole, x: 999, y: 999 }, picture, frame)
  expect(visiblePart(pulled, picture, frame)).toEqual({ left: 0, top: 0, width: 200, height: 200 })

  // Doubling the scale to 1 around the frame's top left corner moves x from 50 to -50 + 100 * 2 =
  // 150, exactly the limit (400 - 100) / 2, so that corner stays put.
  const corner = clampView(zoomView(pulled, 2, { x: -50, y: -50 }), picture, frame)
  expect(visiblePart(corner, picture, frame)).toEqual({ left: 0, top: 0, width: 100, height: 100 })
})
