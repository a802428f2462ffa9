import { merchants } from '../data/merchants'
import { decisionRoute } from './decisions'

/** Opens a member's shop, or sets it back to being reviewed. */
export const routes = decisionRoute((data, { uid, passed }) => {
  data.change(merchants, { uid }, { status: Number(passed) })
  return data.find(merchants, { uid })
})
