import { shallowRef } from 'vue'
import type { MessageMark } from '@/core/pendingConversations'
import type { DialogRow } from '@/shared/chat'
import { changedRow, findRow, hasCounted, withoutRow, withRowOnTop } from './rows'

interface QueuedChange {
  apply: () => void
  /** for a change by a message: its conversation, and the mark that tells whether a fetched row includes it */
  key?: string
  mark?: MessageMark
}

/** The rows of the list. Changes during a fetch are queued and applied to the fetched rows. */
export function useRows() {
  const rows = shallowRef<DialogRow[]>([])
  /** changes since the running fetch has started; undefined if none is running */
  let queued: QueuedChange[] | undefined

  const find = (key: string) => findRow(rows.value, key)

  function update(key: string, changes: Partial<DialogRow>) {
    const row = find(key)
    if (row)
      rows.value = rows.value.map(other => other === row ? changedRow(row, changes) : other)
  }

  function moveUp(row: DialogRow) {
    rows.value = withRowOnTop(rows.value, row)
  }

  function remove(key: string) {
    if (find(key))
      rows.value = withoutRow(rows.value, key)
  }

  /** For changes that can be applied twice: applies it now, and again to the rows of a running fetch, which may be older. */
  function change(apply: () => void, key?: string, mark?: MessageMark) {
    apply()
    queued?.push({ apply, key, mark })
  }

  /** For changes that must be applied once: now, or after a running fetch, unless the fetched rows include the message. */
  function changeOnce(apply: () => void, key?: string, mark?: MessageMark) {
    if (queued)
      queued.push({ apply, key, mark })
    else
      apply()
  }

  function startQueue() {
    queued = []
  }

  /** Applies the queued changes. Call it at the end of a fetch, even if it has failed. */
  function applyQueue() {
    const due = queued ?? []
    queued = undefined
    due.forEach(({ apply }) => apply())
  }

  /** Shows the rows of a fetch, with the queued changes that they don't include. */
  function replace(next: DialogRow[]) {
    rows.value = next
    // A row that includes a message includes the earlier ones, too, though without ids it can't tell those of the same second.
    const lastCounted = new Map(queued?.flatMap(({ key, mark }, at) => key && mark && hasCounted(findRow(next, key), mark) ? [[key, at]] : []))
    queued = queued?.filter(({ key }, at) => !key || at > (lastCounted.get(key) ?? -1))
    applyQueue()
  }

  return { rows, find, update, moveUp, remove, change, changeOnce, startQueue, applyQueue, replace }
}

export type Rows = ReturnType<typeof useRows>
