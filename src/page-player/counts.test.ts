/*
 * Sets the two count formats side by side: 12,000 is "12.0k" beside a video but "1.2万" on an
 * author's page, and 1000 is still written out in both.
 */
import { expect, it } from 'vitest'
import { totalText } from './index/counts'
import { totalText as authorText } from './mine/counts'

it.each([
  [undefined, '0', '0'],
  [1000, '1000', '1000'],
  [1500, '1.5k', '1.5k'],
  [2000, '2.0k', '2k'],
  [10_000, '10.0k', '10k'],
  [12_000, '12.0k', '1.2万'],
  [100_000, '100.0k', '10万'],
  [100_001, '10万+', '10万'],
])('formats the count %s beside a video and on an author’s page', (count, beside, above) => {
  expect([totalText(count), authorText(count)]).toEqual([beside, above])
})
