import type { CardType } from '../../src/core/messageCards.dto'
import type { NewMessage } from './conversations'

/** A form in a chat; the app reads its state from the body. */
export function cardMessage(type: CardType, value: object, preview: string): Pick<NewMessage, 'message' | 'special'> {
  return { message: JSON.stringify({ type, ...value }), special: { type, value, simpleContent: preview } }
}
