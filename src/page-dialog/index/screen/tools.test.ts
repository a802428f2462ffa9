/*
 * Checks which tools `toolPages` keeps for a type of conversation and how it splits them into
 * pages.
 */
import { expect, it } from 'vitest'
import type { ToolRow } from './chatScreen.dto'
import { toolPages } from './tools'

const tool = (url: string, dialog?: number): ToolRow => ({ name: url, url, dialog })

it('shows the tools for the conversation\'s type that the app supports, eight on each page', () => {
  const everywhere = Array.from({ length: 8 }, (_, at) => tool(`page/${at}`))
  const rows = [tool('choose/image'), tool('choose/video'), tool('group/album', 2), tool('credit/transfer', 1), ...everywhere]
  // Only `choose/image` has an action here, so `choose/video` is dropped. For type 1, two tools
  // and the eight general ones remain: ten, as pages of eight and two.
  const names = (dialogId: number) => toolPages(rows, dialogId, { 'choose/image': () => {} }).map(page => page.map(row => row.url))
  expect(names(1)).toEqual([['choose/image', 'credit/transfer', ...everywhere.slice(0, 6).map(row => row.url)], ['page/6', 'page/7']])
  expect(names(2).flat()).toContain('group/album')
  expect(names(2).flat()).not.toContain('credit/transfer')
})
