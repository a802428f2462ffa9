/*
 * Seeds phone permissions from members 2 and 3, both with fuid 1.
 */
import { seed } from '../../base/seed'
import { contactPermissions } from '../contacts'

const samplePermissions = () => [
  { uid: 2, fuid: 1, kind: 'phone' as const },
  { uid: 3, fuid: 1, kind: 'phone' as const },
]

export const seeds = [
  seed(contactPermissions, samplePermissions),
]
