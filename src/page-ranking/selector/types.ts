export interface SelectorNode {
  id?: number | string
  name: string
}

export interface SelectorGroup extends SelectorNode {
  tags?: SelectorNode[]
  children?: SelectorGroup[] | Record<string, SelectorGroup>
}

/** What the page is given to choose from. */
export interface SelectorInput {
  /** "occupation", "industry", "age" or anything else */
  type?: string
  list?: SelectorGroup[]
  selectedIds?: (number | string)[]
}
