import { seed } from '../../base/seed'
import { messages, sides } from '../conversations'
import { sampleHistory } from './chatHistory'

export const seeds = [
  seed(messages, () => sampleHistory().messages),
  seed(sides, () => sampleHistory().sides),
]
