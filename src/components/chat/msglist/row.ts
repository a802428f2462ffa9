import { inject, type InjectionKey } from 'vue'
import type { MsglistEvents, MsglistProps } from './types'

/** The props of the message's row, and its events to the host component. */
interface MessageRow {
  readonly facts: Readonly<Required<Omit<MsglistProps, 'midOfImage'>> & Pick<MsglistProps, 'midOfImage'>>
  emit: <Name extends keyof MsglistEvents>(event: Name, ...payload: MsglistEvents[Name]) => void
}

export const messageRow: InjectionKey<MessageRow> = Symbol('message row')

export function useMessageRow(): MessageRow {
  const row = inject(messageRow)
  if (!row)
    throw new Error('useMessageRow() can only be used inside msglist')
  return row
}
