/*
 * Has `decideComplaint` settle a member's complaint; a falsy result becomes a 404.
 */
import { decideComplaint } from '../discovery/recommendations'
import { decisionRoute } from './decisions'

export const routes = decisionRoute((data, { uid, passed }) => decideComplaint(data, uid, passed))
