import { staticUrl } from '../../base/addresses'
import type { Data } from '../../base/database'
import { groupMembers, groups } from '../groups'
import { directoryFields } from './groupDirectory'

/** Large groups for testing long lists, by the uid of their founder. */
const groupsByFounder: Record<number, { name: string, pic: string, description: string, size: number }[]> = {
  41: [
    { name: '周三合唱团', pic: 'flowers', description: '唱得开心最重要', size: 60 },
    { name: '城市马拉松训练营', pic: 'hiking', description: '每周三次，一起跑完全程', size: 300 },
  ],
}

/** Members 1, 2 and 3 are in the groups too, so that they can be tested with them; member 1 is a manager. */
export function addLargeGroups(data: Data, founder: number, crowd: number) {
  for (const { size, pic, ...group } of groupsByFounder[founder] ?? []) {
    const { id: gid } = data.add(groups, { ...group, ...directoryFields(), uid: founder, pic: staticUrl(`samples/groups/${pic}.webp`) })
    const others = Array.from({ length: size - 4 }, (_, index) => crowd + index)
    data.db.insert(groupMembers).values([founder, 1, 2, 3, ...others].map(uid => ({ gid, uid, manager: uid === 1 }))).run()
  }
}
