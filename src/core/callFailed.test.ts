/*
 * Mounts a root that calls `ignoreReportedFailures` in its setup, with a rejecting click handler
 * two components below it, and checks which errors still reach the app's own error handler.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { h } from 'vue'
import { CallFailed, ignoreReportedFailures } from './callFailed'

it.each([
  ['a failed request', new CallFailed('network'), []],
  ['an error of the app', new Error('ours'), ['ours']],
])('an error in an event handler, passed on or ignored: %s', async (_, error, passed) => {
  const errorHandler = vi.fn()
  const Button = () => h('button', { onClick: () => Promise.reject(error) })
  const Page = { render: () => h(Button) }
  const app = mount({ setup: ignoreReportedFailures, render: () => h(Page) }, { global: { config: { errorHandler } } })
  await app.get('button').trigger('click')
  // The rejection surfaces asynchronously, so pending promises must settle before the calls are
  // read.
  await flushPromises()
  expect(errorHandler.mock.calls.map(([{ message }]) => message)).toEqual(passed)
})
