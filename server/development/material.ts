/*
 * Has `decideMaterial` rule on a member's material; a falsy result becomes a 404.
 */
import { decideMaterial } from '../groups/materials'
import { decisionRoute } from './decisions'

export const routes = decisionRoute((data, { uid, passed }) => decideMaterial(data, uid, passed))
