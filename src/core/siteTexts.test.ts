/*
 * Replaces the shared `state.langs` and checks fallbacks and placeholder filling against it.
 */
import { expect, it } from 'vitest'
import { siteText, siteWords } from './siteTexts'
import { state } from './state'

it('takes the site\'s words, else the built-in ones, and puts names in as they are', () => {
  // An empty text falls back like the absent `text_forward_limit`; the repeated {name} shows that
  // only the first is filled.
  state.langs = { text_empty: '', text_forward_send: '送出', greeting: '与{name}{name}' }
  expect([siteText('text_empty'), siteText('text_forward_send'), siteText('text_forward_limit', { count: 9 }), siteWords('greeting', '', { name: '$&' })])
    .toEqual(['空空如也', '送出', '最多选择 9 条消息', '与$&{name}'])
})
