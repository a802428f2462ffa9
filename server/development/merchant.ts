import { merchants } from '../data/merchants'
import { decisions } from './decisions'

/** On a member's shop: it may be seen from now on, or is looked at once more. */
export const routes = decisions((data, { uid, passed }) => {
  data.change(merchants, { uid }, { status: Number(passed) })
  return data.find(merchants, { uid })
})
