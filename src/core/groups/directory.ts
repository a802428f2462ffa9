/** One row of the public directory. */
export interface GroupListItem {
  id: number
  pic: string
  name: string
  members: number
  industry: string
  /** joined by "," */
  tags: string
  category_name: string
}

export interface GroupDirectory {
  title: string
  groups: GroupListItem[]
}

export interface GroupCategory {
  id: number
  name: string
  icon: string
  children?: GroupCategory[] | Record<string, GroupCategory>
}

/** Reply of "group/categorydata"; other servers write these lists in other ways too. */
export interface GroupCategoryData {
  groupCategory: GroupCategory[]
  groupTags: string[]
  industryTags: { id: number, name: string, children: { id: number, name: string }[] }[]
}
