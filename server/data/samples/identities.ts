import { seed } from '../../base/seed'
import { identities } from '../identities'
import { neighbours } from './neighbours'

/** Cards are only recommended for members with a verified name. */
const sampleIdentities = () => [5, 6, ...neighbours.map(({ uid }) => uid)]
  .map(uid => ({ uid, status: 1, region: 'passport', name: '样例', idcard: `S${1_000_000 + uid}`, addtime: 1_767_225_600, checktime: 1_767_225_600 }))

export const seeds = [
  seed(identities, sampleIdentities),
]
