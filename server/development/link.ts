import { linkPages } from '../data/linkPages'
import { decisionRoute } from './decisions'

/** Decides on the link that has waited longest. A refused link is deleted. */
export const routes = decisionRoute((data, { uid, passed }) => {
  const [waiting] = data.rows(linkPages, { uid, status: 0 })
  if (waiting && passed)
    data.change(linkPages, { id: waiting.id }, { status: 1 })
  else if (waiting)
    data.remove(linkPages, { id: waiting.id })
  return waiting
})
