import type { GroupMember } from '@/core/groups/groups.dto'

/** A member's current state, loaded before a manager acts on them. */
export interface MemberInfoReply {
  /** the viewer founded the group */
  isfounder?: number
  /** 1: not a member, or no longer one */
  not_member?: number
  member?: GroupMember
}
