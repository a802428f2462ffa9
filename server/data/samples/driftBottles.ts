/*
 * Seeds 27 drift bottles, one for each hour from 25 to 51 hours ago, by cycling through the texts,
 * pictures and senders.
 */
import { now } from '../../base/dates'
import { seed } from '../../base/seed'
import { bottles } from '../driftBottles'
import { samplePictures } from './media'
import { neighbours } from './neighbours'

const bottleTexts = [
  '今天在湖边看到一只白鹭，想把这份安静分给捡到瓶子的人。',
  '有没有人也喜欢清晨五点的城市？',
  '刚搬来这里，想认识会做饭的朋友，我负责洗碗。',
  '如果你捡到这个瓶子，祝你今天一切顺利。',
  '推荐一首歌给你：雨天适合听的那种。',
  '正在学吉他，弹得很难听，但是很开心。',
  '养了一只叫“土豆”的猫，它今天又打翻了水杯。',
  '周末想去爬山，缺一个会拍照的队友。',
  '写给一年后的自己：你还在坚持跑步吗？',
]

const HOUR = 3600

/**
 * Indexes divisible by 3 come from member 2 or 5, since index % 6 is then 0 or 3; the others come
 * from neighbours. Every fourth bottle has a picture.
 */
const sampleBottles = () => Array.from({ length: 27 }, (_, index) => ({
  uid: index % 3 ? neighbours[index % neighbours.length]!.uid : 2 + index % 6,
  msg: bottleTexts[index % bottleTexts.length]!,
  pics: index % 4 ? [] : [samplePictures[index % samplePictures.length]!.file],
  lat: 30.25,
  lng: 120.15,
  addtime: now() - (index + 25) * HOUR,
}))

export const seeds = [
  seed(bottles, sampleBottles),
]
