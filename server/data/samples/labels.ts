/*
 * Seeds two friend labels of member 1 and puts friends under them.
 */
import { seed } from '../../base/seed'
import { friendLabels, labelledFriends } from '../labels'

const sampleLabels = () => [
  { id: 1, uid: 1, name: '爬山搭子', place: 1 },
  { id: 2, uid: 1, name: '邻居', place: 2 },
]

/**
 * Each pair is a label id and a friend's uid; the zero defaults never apply.
 */
const sampleLabelled = () => [[1, 2], [1, 3], [2, 4]].map(([label = 0, fuid = 0]) => ({ label, fuid }))

export const seeds = [
  seed(friendLabels, sampleLabels),
  seed(labelledFriends, sampleLabelled),
]
