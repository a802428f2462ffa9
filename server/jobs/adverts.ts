/*
 * Hands the database to `approveOverdueProofs` at each ten-second run.
 */
import { approveOverdueProofs } from '../advertising/addRewards'
import type { Server } from '../base/services'

export const work = ({ data }: Server) => approveOverdueProofs(data)
