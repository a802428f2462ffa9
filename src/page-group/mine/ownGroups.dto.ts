import type { GroupInfo } from '@/core/groups/groups.dto'

export type GroupListItem = Pick<GroupInfo, 'id' | 'pic' | 'name' | 'description'> & {
  /** number of applications that the member has to decide on */
  applys: number
}

/** The reply of "group/mine". */
export interface MyGroupsReply {
  title: string
  groups: GroupListItem[]
}
