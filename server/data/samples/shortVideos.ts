/*
 * Makes one short video row for each sample video. Ids count from 1 in list order, which is what
 * moments and comments on videos refer to, so reordering the sample videos changes what they point
 * to.
 */
import type { VideoAdCard } from '../../../src/page-player/player.dto'
import { now } from '../../base/dates'
import { seed } from '../../base/seed'
import { seededRandom } from '../../base/seededRandom'
import { shortVideos } from '../shortVideos'
import { samplePictures, sampleVideos } from './media'

const HOUR = 3600

const sampleAdvert: VideoAdCard = {
  title: '成为VIP会员',
  desc: '更多额度，更多特权',
  cover: samplePictures[0]!.file,
  url: 'member/vip',
  btn: '去看看',
}

function sampleShortVideos() {
  const random = seededRandom(5)
  // The third video carries the advert. Ages grow with the square of the index: 1, 2, 5, then 10
  // hours.
  return sampleVideos.map(({ title, caption, poster }, index) => ({
    id: index + 1,
    uid: index % 7 + 1,
    subtitle: title,
    summary: caption,
    poster,
    views: 300 + random(20_000),
    advert: index === 2 ? sampleAdvert : undefined,
    addtime: now() - (index * index + 1) * HOUR,
  }))
}

export const seeds = [
  seed(shortVideos, sampleShortVideos),
]
