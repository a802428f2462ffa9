import type { GroupInfo } from '@/core/groups/groups.dto'

export type GroupListItem = Pick<GroupInfo, 'id' | 'pic' | 'name' | 'description'> & {
  /** applications that wait for the member */
  applys: number
}

/** The reply of "group/mine". */
export interface MyGroupsReply {
  title: string
  groups: GroupListItem[]
}
