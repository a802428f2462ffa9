/** characters of a label's name */
export const MAX_LABEL_LENGTH = 32

/** members that can be selected at once */
export const MAX_SELECTED = 1000
