/*
 * Stores the rounded position of a signed-in member. A visitor's coordinates are only checked.
 */
import { coordinatesOf } from '../../base/coordinates'
import { roundCoordinates, positions } from '../../data/nearby'
import type { Routes } from '../../routing'
import { Refusal, success } from '../../routing'

export const routes: Routes = {
  /** Positions of visitors are not saved. */
  'member/position'({ data, member, params }) {
    const place = coordinatesOf(params.poslat, params.poslng)
    if (!place)
      throw new Refusal('位置无效')
    if (member) {
      // The old row goes first, so the new position replaces it instead of being added beside it.
      data.remove(positions, { uid: member.uid })
      data.add(positions, { uid: member.uid, ...roundCoordinates(place) })
    }
    return success('')
  },
}
