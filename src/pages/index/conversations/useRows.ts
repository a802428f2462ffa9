import { shallowRef } from 'vue'
import { changedRow, findRow, hasCounted, withRowOnTop, type AnnouncedMessage } from './rows'
import { rowKey, type DialogRow } from './types'

interface HeldChange {
  apply: () => void
  /** for a change that a message brings: its conversation, and what the server's row has to know of it */
  key?: string
  message?: AnnouncedMessage
}

/** The rows by their keys. What happens while a fetch is under way is done on top of the rows that it brings. */
export function useRows() {
  const rows = shallowRef<DialogRow[]>([])
  /** absent while no fetch is under way */
  let held: HeldChange[] | undefined

  const find = (key: string) => findRow(rows.value, key)

  function update(key: string, changes: Partial<DialogRow>) {
    if (find(key))
      rows.value = rows.value.map(row => rowKey(row) === key ? changedRow(row, changes) : row)
  }

  function moveUp(row: DialogRow) {
    rows.value = withRowOnTop(rows.value, row)
  }

  function remove(key: string) {
    if (find(key))
      rows.value = rows.value.filter(row => rowKey(row) !== key)
  }

  /** Done now, and again after a running fetch, whose rows may be older. */
  function change(apply: () => void, key?: string, message?: AnnouncedMessage) {
    apply()
    held?.push({ apply, key, message })
  }

  /** Done once: now, or after a running fetch, unless its rows show the message already. */
  function changeOnce(apply: () => void, key?: string, message?: AnnouncedMessage) {
    if (held)
      held.push({ apply, key, message })
    else
      apply()
  }

  function hold() {
    held = []
  }

  /** The fetch has ended; `fresh` when the rows are those that it brought. */
  function release(fresh: boolean) {
    const due = (held ?? []).filter(({ key, message }) => !(fresh && key && message && hasCounted(find(key), message)))
    held = undefined
    due.forEach(({ apply }) => apply())
  }

  return { rows, find, update, moveUp, remove, change, changeOnce, hold, release }
}

export type Rows = ReturnType<typeof useRows>
