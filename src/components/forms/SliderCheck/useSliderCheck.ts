import { ref } from 'vue'

/**
 * The slider check, which has to be passed once for each page. `SliderCheck` shows it:
 * `<SliderCheck v-if="asking" @success="slider.verifyRes" @close="slider.hide" />`
 */
export function useSliderCheck() {
  const passed = ref(false)
  const asking = ref(false)
  let settle = (_passed: boolean) => {}

  function show() {
    asking.value = true
  }

  /** Shows the check unless it has been passed; false when the member closes it. */
  function pass(): Promise<boolean> {
    if (passed.value)
      return Promise.resolve(true)
    settle(false)
    show()
    return new Promise((resolve) => { settle = resolve })
  }

  function verifyRes() {
    passed.value = true
    asking.value = false
    settle(true)
  }

  function hide() {
    asking.value = false
    settle(false)
  }

  return { passed, asking, show, hide, pass, verifyRes }
}
