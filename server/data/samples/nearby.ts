/*
 * Places sample members around the lake and gives the neighbours profiles and review states. The
 * three seeds derive their rows from the same list of neighbours, so uids agree between the
 * tables; members 2 to 6 get a position but no profile here.
 */
import { seed } from '../../base/seed'
import { nearbyProfiles, nearbyReviews, positions, roundCoordinates } from '../nearby'
import { samplePictures } from './media'
import { neighbours } from './neighbours'

/**
 * Upright pictures less than twice as high as wide: 900 by 1200 qualifies, 900 by 1800 does not.
 */
const portraits = samplePictures.filter(({ width, height }) => height > width && height < 2 * width).map(({ file }) => file)

/** A spiral around the lake, so that distances differ. */
function samplePositions() {
  const uids = [2, 3, 4, 5, 6, ...neighbours.map(({ uid }) => uid)]
  return uids.map((uid, index) => ({ uid, ...roundCoordinates({ lat: 30.25 + Math.sin(index * 2.4) * index * 0.006, lng: 120.15 + Math.cos(index * 2.4) * index * 0.007 }) }))
}

/**
 * A birthyear of 0 also makes month and day 0. The day is 1 + index, which is a valid date only
 * while there are at most 28 neighbours.
 */
function sampleProfiles() {
  return neighbours.map(({ uid, ...about }, index) => ({
    uid,
    ...about,
    birthmonth: about.birthyear && 1 + index % 12,
    birthday: about.birthyear && 1 + index,
    height: index % 3 ? 160 + index : 0,
    cover: index % 2 ? '' : portraits[index / 2 % portraits.length]!,
    pics: index % 4 ? [] : [1, 2, 3].map(step => samplePictures[(index + step * 5) % samplePictures.length]!.file),
  }))
}

/** The last three profiles wait for a review. */
const sampleReviews = () => neighbours.map(({ uid }, index) => ({ uid, status: Number(index < neighbours.length - 3) }))

export const seeds = [
  seed(positions, samplePositions),
  seed(nearbyProfiles, sampleProfiles),
  seed(nearbyReviews, sampleReviews),
]
