/*
 * Fills messages and participants from sampleHistory, which is called once for each table.
 */
import { seed } from '../../base/seed'
import { messages, participants } from '../conversations'
import { sampleHistory } from './chatHistory'

export const seeds = [
  seed(messages, () => sampleHistory().messages),
  seed(participants, () => sampleHistory().participants),
]
