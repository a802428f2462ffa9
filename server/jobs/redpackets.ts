/*
 * Hands the database to `refundExpiredPackets` at each ten-second run.
 */
import type { Server } from '../base/services'
import { refundExpiredPackets } from '../money/redpackets'

export const work = ({ data }: Server) => refundExpiredPackets(data)
