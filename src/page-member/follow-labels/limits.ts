/** characters of a label's name */
export const LONGEST_LABEL = 32

/** how many can be chosen at once */
export const MOST_CHOSEN = 1000
