import type { ChatMessage } from '@/shared/chat'

/** Messages that are shown as a line between the bubbles. */
export const isInformation = ({ uid, highmode }: ChatMessage) => !uid || highmode === 8

/** Suggested questions, which are sent by a tap. Only bots write messages of this kind. */
export const candidatesOf = ({ highmode, special }: ChatMessage): string[] =>
  highmode === 10 && Array.isArray(special.value) ? special.value.map(String) : []

const face = /\[superface_([a-z]+)\]/

export function specialOfQuestion(text: string): ChatMessage['special'] {
  return face.test(text) ? { type: 'superface', value: text.replace(face, '$1') } : { type: 'normal', value: '' }
}
