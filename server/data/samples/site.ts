/*
 * Creates the site row with id 1 and leaves its other columns to the table.
 */
import { seed } from '../../base/seed'
import { site } from '../site'

export const seeds = [
  seed(site, () => [{ id: 1 }]),
]
