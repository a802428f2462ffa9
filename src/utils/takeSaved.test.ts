import { expect, it } from 'vitest'
import { takeSaved } from './takeSaved'

it.each([
  ['untouched fields follow the server', { price: '1', count: '2' }, { price: '9', count: '8' }],
  ['a changed field keeps its text', { price: '3', count: '2' }, { price: '3', count: '8' }],
])('%s', (_, form, shown) => {
  const saved = { price: '1', count: '2' }
  takeSaved(form, saved, { price: '9', count: '8' })
  expect([form, saved]).toEqual([shown, { price: '9', count: '8' }])
})
