import { members } from '../data/members'
import { decisionRoute } from './decisions'

/** Simulates that an administrator refuses to close the member's account. */
export const routes = decisionRoute((data, { uid }) => {
  data.change(members, { uid }, { cancellation: '' })
  return { uid }
})
