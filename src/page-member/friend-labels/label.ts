import type { FriendLabel } from './friendLabels.dto'

export const isSystemLabel = ({ system_key }: Pick<FriendLabel, 'system_key'>) => system_key === 'direct_fans'

export const labelName = ({ name }: Pick<FriendLabel, 'name'>) => name || '未命名'

/** Storage key under which the list passes a label's name to the editor, which shows it before the server replies. */
export const NAME_STORAGE_KEY = 'friend_label_edit_name'
