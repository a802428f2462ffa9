import type { Server } from '../base/services'
import { approveOverdueProofs } from '../advertising/addRewards'

export const work = ({ data }: Server) => approveOverdueProofs(data)
