/*
 * Gives member 7 three chances to draw.
 */
import { seed } from '../../base/seed'
import { drawChances } from '../redpackets'

export const seeds = [
  seed(drawChances, () => [{ uid: 7, chances: 3 }]),
]
