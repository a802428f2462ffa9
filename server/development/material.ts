import { decideMaterial } from '../groups/materials'
import { decisions } from './decisions'

export const routes = decisions((data, { uid, passed }) => decideMaterial(data, uid, passed))
