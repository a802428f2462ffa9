import { merchants } from '../data/merchants'
import { decisionRoute } from './decisions'

/** On a member's shop: it may be seen from now on, or is looked at once more. */
export const routes = decisionRoute((data, { uid, passed }) => {
  data.change(merchants, { uid }, { status: Number(passed) })
  return data.find(merchants, { uid })
})
