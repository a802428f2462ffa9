import type { Data } from '../data'
import { staticUrl } from '../addresses'

export interface Group {
  id: number
  /** the founder */
  uid: number
  name: string
  pic: string
  description: string
  notice: string
  /** changes with the notice */
  noticedate: number
  /** joined by "," */
  tags: string
  members: GroupMember[]
}

export interface GroupMember {
  uid: number
  /** the member's own name in this group, empty when it is the usual one */
  nickname: string
  manager: boolean
  /** 0 free to write, 1 silenced for good, else when the silence ends (seconds) */
  notalking: number
}

function groupMember(uid: number, manager = false): GroupMember {
  return { uid, nickname: '', manager, notalking: 0 }
}

export function sampleGroups(): Group[] {
  return [
    {
      id: 101,
      uid: 1,
      name: '周末爬山',
      pic: staticUrl('groups/101.svg'),
      description: '每两周一次，慢慢走，不赶路',
      notice: '本周六早上七点半在植物园南门集合，记得带水和外套。',
      noticedate: 1,
      tags: '户外',
      members: [groupMember(1), groupMember(2), groupMember(3)],
    },
    {
      id: 102,
      uid: 4,
      name: '春风里邻居互助群',
      pic: staticUrl('groups/102.svg'),
      description: '拼单、借工具、找猫，有事说一声',
      notice: '',
      noticedate: 0,
      tags: '邻里,生活',
      members: [groupMember(4), groupMember(1, true), ...[2, 3, 5, 6, 7].map(uid => groupMember(uid))],
    },
  ]
}

export const findGroup = (data: Data, gid: number) => data.groups.find(group => group.id === gid)

export const findGroupMember = (group: Group, uid: number) => group.members.find(member => member.uid === uid)

export const isFounder = (group: Group, uid: number) => group.uid === uid

/** The founder manages too. */
export const isManager = (group: Group, uid: number) => isFounder(group, uid) || (findGroupMember(group, uid)?.manager ?? false)
