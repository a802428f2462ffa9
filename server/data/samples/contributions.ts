/*
 * Seeds nine days of video points for members 1 and 3, with a team share for member 1.
 */
import { DAY, startOfDay } from '../../base/dates'
import { seed } from '../../base/seed'
import { contributions } from '../contributions'

const DAYS = 9

const VIDEOS_PER_DAY = 4

/** Points of member 1, and of member 3, whom member 1 has invited. */
const sampleContributions = () => Array.from({ length: DAYS * VIDEOS_PER_DAY }, (_, index) => {
  // Indexes 0 to 3 are nine days ago and 32 to 35 are yesterday, so today stays empty.
  const daysAgo = DAYS - Math.floor(index / VIDEOS_PER_DAY)
  const video = index % VIDEOS_PER_DAY + 1
  const addtime = startOfDay() - daysAgo * DAY + (12 + video) * 3600
  // The product is taken modulo 19, so points stay within 10 to 28: index 3 gives 10 + 21 % 19 =
  // 12, and a team share of 2.
  const points = 10 + index * 7 % 19
  return [
    { uid: 1, kind: 'video' as const, points, video, addtime },
    { uid: 3, kind: 'video' as const, points, video, addtime: addtime + 600 },
    { uid: 1, kind: 'team' as const, points: Math.floor(points / 5), from: 3, video, addtime: addtime + 600 },
  ]
}).flat()

export const seeds = [
  seed(contributions, sampleContributions),
]
