import { members } from '../data/members'
import { decisions } from './decisions'

/** As if an administrator turned the member's wish to leave down. */
export const routes = decisions((data, { uid }) => {
  data.change(members, { uid }, { cancellation: '' })
  return { uid }
})
