import type { CardType } from '../../src/core/messageCards.dto'
import type { NewMessage } from './conversations'

/** The message of an interactive card. The app reads the card's state from the text of the message. */
export function cardMessage(type: CardType, value: object, preview: string): Pick<NewMessage, 'message' | 'special'> {
  return { message: JSON.stringify({ type, ...value }), special: { type, value, simpleContent: preview } }
}
