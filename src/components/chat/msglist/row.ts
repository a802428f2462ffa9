import { inject, type InjectionKey } from 'vue'
import type { MsglistEvents, MsglistProps } from './types'

/** What a message's content may know of its row, and how it speaks to the host. */
interface MessageRow {
  readonly facts: Readonly<Required<Omit<MsglistProps, 'midOfImage'>> & Pick<MsglistProps, 'midOfImage'>>
  emit: <Name extends keyof MsglistEvents>(event: Name, ...payload: MsglistEvents[Name]) => void
}

export const messageRow: InjectionKey<MessageRow> = Symbol('message row')

export function useMessageRow(): MessageRow {
  const row = inject(messageRow)
  if (!row)
    throw new Error('A message\'s content stands within msglist only')
  return row
}
