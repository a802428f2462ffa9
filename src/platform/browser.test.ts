/*
 * Checks which addresses `openBrowser` hands over and which it refuses, among them schemes
 * disguised by case, blanks or control characters and addresses without a scheme.
 */
import { expect, it, vi } from 'vitest'
import { openBrowser } from './browser'

it.each([
  ['https://site.test/a?b=1', true],
  [' HTTP://site.test', true],
  ['weixin://dl/chat', true],
  ['mailto:a@site.test', true],
  ['javascript:alert(1)', false],
  [' \u0001\tJavaScript:alert(1)', false],
  ['java\nscript:alert(1)', false],
  ['data:text/html,<script>1</script>', false],
  ['blob:https://site.test/1', false],
  ['FILE:///etc/hosts', false],
  ['vbscript:msgbox', false],
  ['/page/index', false],
  ['', false],
])('opens %j: %s', (address, isOpened) => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue()
  expect(openBrowser(address)).toBe(isOpened)
  // Web addresses go through `window.open` and other schemes through a link's click, so the sum
  // covers both ways.
  expect(open.mock.calls.length + click.mock.calls.length).toBe(isOpened ? 1 : 0)
})
