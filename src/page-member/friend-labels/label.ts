import type { FriendLabel } from './friendLabels.dto'

export const isSystemLabel = ({ system_key }: Pick<FriendLabel, 'system_key'>) => system_key === 'direct_fans'

export const labelName = ({ name }: Pick<FriendLabel, 'name'>) => name || '未命名'

/** Where the list leaves a label's name for the editor, which then has it before the server answers. */
export const nameHandOff = 'friend_label_edit_name'
