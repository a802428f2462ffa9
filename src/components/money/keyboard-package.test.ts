/*
 * Checks that closing the keyboard also lifts the shield left by the last tap.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { nextTick } from 'vue'
import { rememberTap, shieldedSpot } from '@/platform/secondTap'
import KeyboardPackage from './keyboard-package.vue'

it('takes the last digit again at once, when the password has to be repeated', async () => {
  const keyboard = mount(KeyboardPackage, { attachTo: document.body })
  keyboard.vm.open()
  await nextTick()
  // Stands for the tap on the last digit. If it were remembered after closing, repeating that
  // digit could be blocked.
  rememberTap({ target: [...document.querySelectorAll('[role=button]')].find(key => key.textContent === '1')! })
  keyboard.vm.close()
  await nextTick()
  expect(shieldedSpot.value).toBeUndefined()
})
