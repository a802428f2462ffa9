import type { Server } from '../base/services'
import { rewardForgotten } from '../advertising/addRewards'

export const work = ({ data }: Server) => rewardForgotten(data)
