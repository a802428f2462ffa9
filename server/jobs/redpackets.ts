import type { Server } from '../base/services'
import { giveBackExpired } from '../money/redpackets'

export const work = ({ data }: Server) => giveBackExpired(data)
