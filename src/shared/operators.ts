/** The states of a member's application to become an operator, as they travel and are stored. */
export const applyStates = {
  /** has never applied */
  none: 0,
  waiting: 1,
  certified: 2,
  refused: 3,
  revoked: 4,
} as const

/** The states of the bond between a member and their operator. */
export const bindingStates = {
  active: 1,
  /** ended by the operator or an administrator */
  ended: 2,
  frozen: 3,
  /** ended by the member */
  left: 4,
} as const

/** Whether a member whose application has this state may apply (again). */
export const mayApply = (status: number) => status === applyStates.none || status === applyStates.refused
