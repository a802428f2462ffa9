/* Which actions members of a group may perform on each other. The server checks every request by the same rules. */

/** Ids may be sent as texts. */
type Id = number | string | undefined

export interface Viewer { userId: Id }

/** The group from the viewer's point of view: `uid` is the founder, `ismanager` whether the viewer is a manager. */
export interface GroupContext {
  uid: Id
  ismanager?: unknown
}

interface TargetMember {
  uid: Id
  /** 1: still a member */
  status?: Id
  ismanager?: Id
}

export type MemberAction = 'remove' | 'mute' | 'set_admin' | 'cancel_admin' | 'mention'
/** those that a list of members offers for each row */
export type ManagedAction = Exclude<MemberAction, 'mention'>

const isFounder = (group: GroupContext | undefined, uid: Id) => Number(group?.uid) > 0 && Number(group?.uid) === Number(uid)

export function resolveSelfRole(group?: GroupContext, viewer?: Viewer) {
  const founder = isFounder(group, viewer?.userId)
  return { isFounder: founder, isManager: founder || group?.ismanager === true || group?.ismanager === 1 }
}

export function resolveTargetRole(target?: TargetMember, group?: GroupContext) {
  return {
    isOwner: isFounder(group, target?.uid),
    isManager: Number(target?.ismanager) === 1 && Number(target?.status) === 1,
  }
}

/** The actions that the viewer may perform, in the order of the menu. */
export function buildMemberActions(viewer?: Viewer, target?: TargetMember, group?: GroupContext): MemberAction[] {
  if (!viewer || !group || !Number(target?.uid) || Number(target?.uid) === Number(viewer.userId))
    return []
  const self = resolveSelfRole(group, viewer)
  const other = resolveTargetRole(target, group)
  if (!self.isManager || other.isOwner || (other.isManager && !self.isFounder))
    return ['mention']
  const roleChange = other.isManager ? 'cancel_admin' : 'set_admin'
  return ['remove', 'mute', ...self.isFounder ? [roleChange] as const : [], 'mention']
}
