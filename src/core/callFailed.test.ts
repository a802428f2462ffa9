import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { h } from 'vue'
import { CallFailed, swallowToldFailures } from './callFailed'

it.each([
  ['a failed call, which the member knows of', new CallFailed('network'), []],
  ['an error of the app', new Error('ours'), ['ours']],
])('after a tap, passes on or not: %s', async (_, error, passed) => {
  const errorHandler = vi.fn()
  const Button = () => h('button', { onClick: () => Promise.reject(error) })
  const Page = { render: () => h(Button) }
  const app = mount({ setup: swallowToldFailures, render: () => h(Page) }, { global: { config: { errorHandler } } })
  await app.get('button').trigger('click')
  await flushPromises()
  expect(errorHandler.mock.calls.map(([{ message }]) => message)).toEqual(passed)
})
