/*
 * Checks that AmountRow emits the typed text unchanged: "10.00" keeps its zeros and "-5" is not
 * corrected.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import AmountRow from './AmountRow.vue'

it.each(['12.9', '10.00', '-5'])('passes on "%s" as typed', async (typed) => {
  const row = mount(AmountRow, { props: { modelValue: '', title: '数量', unit: '流量券', placeholder: '' } })
  await row.find('input').setValue(typed)
  expect(row.emitted('update:modelValue')).toEqual([[typed]])
})
