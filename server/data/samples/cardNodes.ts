/*
 * Gives four sample members a main node, and member 2 two named ones besides, one of them frozen.
 */
import { DAY, now } from '../../base/dates'
import { seed } from '../../base/seed'
import { cardNodes } from '../cardNodes'

/**
 * Main nodes are 40 days minus the uid old, so member 2's, at 38 days, predates the other two.
 */
const sampleNodes = () => [
  ...[2, 5, 6, 7].map(uid => ({ uid, main: true, addtime: now() - (40 - uid) * DAY })),
  { uid: 2, name: '杭州工作室', stars: 3, upgrade: '再购买一次四星套餐，即可升级为四星节点', addtime: now() - 20 * DAY },
  { uid: 2, name: '周末摄影', stars: 1, frozen: '节点星级不足，升级后自动解冻', addtime: now() - 12 * DAY },
]

export const seeds = [
  seed(cardNodes, sampleNodes),
]
