import { seed } from '../../base/seed'
import { identities } from '../identities'
import { neighbours } from './neighbours'
import { OPERATOR, OPERATOR_NAME } from './operators'

/** Only members with a verified name become operators, or have their cards recommended. */
const sampleIdentities = () => [OPERATOR, 5, 6, ...neighbours.map(({ uid }) => uid)]
  .map(uid => ({ uid, status: 1, region: 'passport', name: uid === OPERATOR ? OPERATOR_NAME : '样例', idcard: `S${1_000_000 + uid}`, addtime: 1_767_225_600, checktime: 1_767_225_600 }))

export const seeds = [
  seed(identities, sampleIdentities),
]
