/*
 * Takes one button through its states on a fake clock: no address, a request that sends no code,
 * two simultaneous clicks and the whole countdown.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { useCodeButton } from './useCodeButton'

afterEach(() => vi.useRealTimers())

it('is disabled for two minutes after a code, even if the input changes', async () => {
  vi.useFakeTimers()
  const scope = effectScope()
  const named = ref(false)
  const button = scope.run(() => useCodeButton(() => named.value))!
  const ask = vi.fn(async () => true)

  await button.send(ask)
  expect([button.text, ask.mock.calls.length]).toEqual(['发送验证码', 0])

  named.value = true
  await button.send(async () => false)
  expect(button.text).toBe('获取验证码')

  await Promise.all([button.send(ask), button.send(ask)])
  expect(ask).toHaveBeenCalledOnce()
  // After 1 s the formula gives min(120, 121 - 1) = 120 again, after 120 s it gives 1, and after
  // 121 s 0.
  const seen = [0, 1, 1, 118, 1].map((seconds) => {
    vi.advanceTimersByTime(seconds * 1000)
    return button.text
  })
  expect(seen).toEqual(['120s', '120s', '119s', '1s', '获取验证码'])
  scope.stop()
})
