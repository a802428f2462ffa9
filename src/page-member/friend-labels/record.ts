/** A named group of friends, as its owner sees it. */
export interface FriendLabel {
  id: number
  name: string
  /** "direct_fans" for the one that the server keeps, which can't be deleted */
  system_key?: string
  member_count: number
  /** the first names in it */
  member_preview: string
}

/** The reply of "friendlabel/main". */
export interface FriendLabelsReply {
  title?: string
  labels: FriendLabel[]
}

export const isSystemLabel = ({ system_key }: Pick<FriendLabel, 'system_key'>) => system_key === 'direct_fans'

export const labelName = ({ name }: Pick<FriendLabel, 'name'>) => name || '未命名'

/** Where the list leaves a label's name for the editor, which then has it before the server answers. */
export const nameHandOff = 'friend_label_edit_name'
