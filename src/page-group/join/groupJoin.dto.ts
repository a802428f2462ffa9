import type { GroupApplication, GroupInfo } from '@/core/groups/groups.dto'

/** The reply of "group/join": the member's latest application, whose id is 0 when there is none. */
export interface GroupJoinFormData {
  title: string
  group: Pick<GroupInfo, 'id' | 'name' | 'fee' | 'localjoin_mode'>
  applyinfo: Pick<GroupApplication, 'id' | 'content' | 'status' | 'remark'>
}
