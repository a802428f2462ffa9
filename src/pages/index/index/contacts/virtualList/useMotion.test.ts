/*
 * Checks that a touch is followed on the touched element itself: once the row is removed, its
 * `touchend` no longer bubbles to the list, but must still end the touch.
 */
import { expect, it } from 'vitest'
import { useMotion } from './useMotion'

it('ends a touch whose row has been replaced under the finger', () => {
  const motion = useMotion()
  const list = document.createElement('div')
  const row = list.appendChild(document.createElement('div'))
  const touch = (type: string, touches: object[]) => row.dispatchEvent(Object.assign(new Event(type, { bubbles: true }), { touches, targetTouches: touches }))
  list.addEventListener('touchstart', motion.touchStarted)
  touch('touchstart', [{}])
  row.remove()
  expect(motion.isTouching()).toBe(true)
  touch('touchend', [])
  expect(motion.isTouching()).toBe(false)
})
