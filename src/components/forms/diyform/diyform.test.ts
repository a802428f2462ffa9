import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { nextTick, reactive } from 'vue'
import diyform from '../diyform.vue'
import type { FieldValue, FormField } from './fields'

it('reports the value of radios at once, and again only for a new list of fields', async () => {
  const form = (): FormField[] => reactive([
    { id: 'none', type: 'radio', items: [] },
    { id: 'fresh', type: 'radio', value: 0, items: [{ value: 1, label: '男' }, { value: 2, label: '女' }] },
    { id: 'kept', type: 'radio', value: '2', items: [{ value: 1, label: '男' }, { value: 2, label: '女' }] },
  ])
  const fields = form()
  const wrapper = mount(diyform, { props: { formFields: fields } })
  const reports = () => wrapper.emitted<[FieldValue]>('onValue')?.map(([{ id, value }]) => [id, value])
  expect(reports()).toEqual([['fresh', 1], ['kept', '2']])
  expect(wrapper.findAll('[aria-checked=true]').map(radio => radio.text())).toEqual(['女'])

  fields[1]!.value = '2'
  await nextTick()
  expect(reports()).toHaveLength(2)
  await wrapper.setProps({ formFields: form() })
  expect(reports()).toHaveLength(4)
})

it('reports the text of a sub-field once, with its own id', async () => {
  const formFields: FormField[] = [{ id: 'body', type: 'inputInline', val: '数值', items: [{ id: 'height' }, { id: 'weight' }] }]
  const wrapper = mount(diyform, { props: { formFields }, attachTo: document.body })
  const input = wrapper.findAll('input')[1]!
  expect(input.attributes('placeholder')).toBe('请输入数值')
  input.element.focus()
  await input.setValue('65')
  await input.trigger('keydown', { key: 'Enter' })
  expect(wrapper.emitted('onValue')).toEqual([[{ id: 'weight', type: 'inputInline', index: 0, value: '65', valueKey: 1 }]])
})
