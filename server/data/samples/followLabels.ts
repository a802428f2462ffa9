/*
 * Seeds two follow labels, both owned by member 1.
 */
import { seed } from '../../base/seed'
import { followLabels } from '../followLabels'

export const seeds = [
  seed(followLabels, () => [{ id: 1, uid: 1, name: '同城好店' }, { id: 2, uid: 1, name: '摄影同好' }]),
]
