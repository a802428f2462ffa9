import { useIntervalFn } from '@vueuse/core'
import { computed, reactive, ref } from 'vue'
import { useBusy } from './useBusy'

const RESEND_SECONDS = 120

/**
 * The button that requests a verification code. It sends one request at a time and is disabled for two minutes after a
 * success. `isReady` tells whether there is an address to send the code to, and `ready` is the button's text then.
 */
export function useCodeButton(isReady: () => boolean = () => true, ready = '获取验证码') {
  const { busy: sending, runExclusive } = useBusy()
  const left = ref(0)
  let start = 0

  const text = computed(() => {
    if (left.value)
      return `${left.value}s`
    return isReady() ? ready : '发送验证码'
  })
  const enabled = computed(() => text.value === ready)

  /** Uses the clock, since timers pause while the app is in the background. */
  const clock = useIntervalFn(() => {
    const passed = Math.round((Date.now() - start) / 1000)
    // The first number is shown for two seconds.
    left.value = Math.max(0, Math.min(RESEND_SECONDS, RESEND_SECONDS + 1 - passed))
    if (!left.value)
      clock.pause()
  }, 1000, { immediate: false })

  function startCountdown() {
    start = Date.now()
    left.value = RESEND_SECONDS
    clock.resume()
  }

  /** `ask` sends the request and returns whether a code was sent. */
  async function send(ask: () => Promise<boolean>) {
    if (!enabled.value)
      return
    await runExclusive(async () => {
      if (await ask())
        startCountdown()
    })
  }

  return reactive({ text, enabled, sending, send })
}

export type CodeButton = ReturnType<typeof useCodeButton>
