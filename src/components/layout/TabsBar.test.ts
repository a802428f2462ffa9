import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import TabsBar from './TabsBar.vue'

it('changes the tab only when the member taps one', async () => {
  const bar = mount(TabsBar, { props: { modelValue: '', tabs: [{ key: 'wechat', name: '微信' }, { key: 'bank', name: '银行卡' }] } })
  await bar.setProps({ tabs: [{ key: 'alipay', name: '支付宝' }, { key: 'bank', name: '银行卡' }] })
  await bar.setProps({ modelValue: 'gone' })
  expect(bar.emitted()).not.toHaveProperty('update:modelValue')
  await bar.findAll('[role="tab"]')[1]!.trigger('click')
  expect(bar.emitted('update:modelValue')).toEqual([['bank']])
})
