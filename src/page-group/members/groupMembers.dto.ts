import type { GroupMember } from '@/core/groups/groups.dto'

/** How a member stands now, as the server tells it before anything is done to them. */
export interface MemberInfoReply {
  /** the viewer founded the group */
  isfounder?: number
  /** 1: not, or no longer */
  not_member?: number
  member?: GroupMember
}
