import type { ChatMessage } from '@/shared/chat'

/** Information lines stand between the bubbles. */
export const isInformation = ({ uid, highmode }: ChatMessage) => !uid || highmode === 8

/** Questions that send themselves when they are tapped; a kind that only bots write. */
export const candidatesOf = ({ highmode, special }: ChatMessage): string[] =>
  highmode === 10 && Array.isArray(special.value) ? special.value.map(String) : []

const face = /\[superface_([a-z]+)\]/

export function specialOfQuestion(text: string): ChatMessage['special'] {
  return face.test(text) ? { type: 'superface', value: text.replace(face, '$1') } : { type: 'normal', value: '' }
}
