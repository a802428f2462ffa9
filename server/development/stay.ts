import { members } from '../data/members'
import { decisionRoute } from './decisions'

/** As if an administrator turned the member's wish to leave down. */
export const routes = decisionRoute((data, { uid }) => {
  data.change(members, { uid }, { cancellation: '' })
  return { uid }
})
