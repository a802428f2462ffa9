import { decideComplaint } from '../discovery/recommendations'
import { decisions } from './decisions'

export const routes = decisions((data, { uid, passed }) => decideComplaint(data, uid, passed))
