import type { Server } from '../base/services'
import { rewardForgotten } from '../advertising/addRewards'
import { placeAutomatically } from '../advertising/placements'

export function work({ data }: Server) {
  rewardForgotten(data)
  placeAutomatically(data)
}
