import { shallowRef } from 'vue'
import type { DialogRow } from '@/shared/chat'
import type { MessageMark } from '@/core/pendingConversations'
import { changedRow, findRow, hasCounted, withoutRow, withRowOnTop } from './rows'

interface HeldChange {
  apply: () => void
  /** for a change that a message brings: its conversation, and what the server's row has to know of it */
  key?: string
  mark?: MessageMark
}

/** The rows by their keys. What happens while a fetch is under way is done on top of the rows that it brings. */
export function useRows() {
  const rows = shallowRef<DialogRow[]>([])
  /** absent while no fetch is under way */
  let held: HeldChange[] | undefined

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

  /** Done now, and again after a running fetch, whose rows may be older. */
  function change(apply: () => void, key?: string, mark?: MessageMark) {
    apply()
    held?.push({ apply, key, mark })
  }

  /** Done once: now, or after a running fetch, unless its rows show the message already. */
  function changeOnce(apply: () => void, key?: string, mark?: MessageMark) {
    if (held)
      held.push({ apply, key, mark })
    else
      apply()
  }

  function hold() {
    held = []
  }

  /** Ends a fetch that has brought no rows. */
  function release() {
    const due = held ?? []
    held = undefined
    due.forEach(({ apply }) => apply())
  }

  /** The rows of a fetch, with what happened meanwhile and isn't in them. */
  function replace(next: DialogRow[]) {
    rows.value = next
    held = held?.filter(({ key, mark }) => !(key && mark && hasCounted(findRow(next, key), mark)))
    release()
  }

  return { rows, find, update, moveUp, remove, change, changeOnce, hold, release, replace }
}

export type Rows = ReturnType<typeof useRows>
