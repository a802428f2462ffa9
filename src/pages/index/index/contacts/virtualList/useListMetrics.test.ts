/*
 * Checks the published metrics against a hand-made page: 300 loaded rows, of which 30 are in the
 * DOM. The rows are recorded once, then the visible range moves, and each change reaches
 * `published` through the watchers after a tick.
 */
import { expect, it } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import type { ContactRenderRow } from '@/store/contactsDirectory/contactsDirectory.dto'
import type { ContactsListMetrics } from './metrics'
import type { VirtualListProps } from './types'
import { useListMetrics } from './useListMetrics'
import { useMotion } from './useMotion'

it('counts the rows that are rendered, and isn\'t ok while rows are missing on the screen', async () => {
  const rows = Array.from({ length: 300 }, () => ({ rowType: 'contact', letter: 'A' })) as ContactRenderRow[]
  const list = document.createElement('div')
  list.innerHTML = `<div class="rows">${'<div class="contact"></div>'.repeat(30)}</div>`
  const scroller = ref({ inSight: { from: 0, to: 640 }, drawn: { from: 0, to: 1920 } })
  const published: ContactsListMetrics[] = []
  const scope = effectScope()
  const metrics = scope.run(() => useListMetrics({ rows, loading: true } as VirtualListProps, { scroller, list: ref(list), motion: useMotion(), onChange: snapshot => published.push(snapshot) }))!
  metrics.recordRows({ revision: '1', buckets: [{ l: 'A', c: 1000 }], rows, spacerHeight: 0 }, { trimPending: false, displayMatchesStore: true })
  await nextTick()
  expect(published.at(-1)).toMatchObject({ rows: 300, mountedRows: 30, ok: true })
  // The loaded rows end at 300 * 64 = 19200 px. Row 800 is at 51200 px, where nothing is loaded,
  // while row 100 is at 6400 px, well inside.
  for (const [row, ok] of [[800, false], [100, true]] as const) {
    scroller.value.inSight = { from: row * 64, to: row * 64 + 640 }
    await nextTick()
    expect(published.at(-1)?.ok).toBe(ok)
  }
  scope.stop()
})
