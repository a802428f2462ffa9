export interface SelectorNode {
  id?: number | string
  name: string
}

export interface SelectorGroup extends SelectorNode {
  tags?: SelectorNode[]
  children?: SelectorGroup[] | Record<string, SelectorGroup>
}

/** What the page that opens this one passes on. */
export interface SelectorInput {
  /** "occupation", "industry", "age" or anything else */
  type?: string
  list?: SelectorGroup[]
  selectedIds?: (number | string)[]
}
