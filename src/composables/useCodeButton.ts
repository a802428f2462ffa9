import { useIntervalFn } from '@vueuse/core'
import { computed, reactive, ref } from 'vue'
import { useBusy } from './useBusy'

const WAIT = 120

/**
 * The button that asks for a verification code: one request at a time, and after a success a rest.
 * `isReady` says whether there is somebody to send a code to, `ready` is its text then.
 */
export function useCodeButton(isReady: () => boolean = () => true, ready = '获取验证码') {
  const { busy: sending, alone } = useBusy()
  const left = ref(0)
  let start = 0

  const text = computed(() => {
    if (left.value)
      return `${left.value}s`
    return isReady() ? ready : '发送验证码'
  })
  const enabled = computed(() => text.value === ready)

  /** Counts by the clock, since timers sleep while the app is in the background. */
  const clock = useIntervalFn(() => {
    const passed = Math.round((Date.now() - start) / 1000)
    // The first number stands for two seconds.
    left.value = Math.max(0, Math.min(WAIT, WAIT + 1 - passed))
    if (!left.value)
      clock.pause()
  }, 1000, { immediate: false })

  function rest() {
    start = Date.now()
    left.value = WAIT
    clock.resume()
  }

  /** `ask` sends the request and tells whether a code is on its way. */
  async function send(ask: () => Promise<boolean>) {
    if (!enabled.value)
      return
    await alone(async () => {
      if (await ask())
        rest()
    })
  }

  return reactive({ text, enabled, sending, send })
}

export type CodeButton = ReturnType<typeof useCodeButton>
