/** Whom a member would like to work with. An empty list is no limit. */
export interface CooperationTarget {
  /** 1: recommendations follow this record */
  status: number
  /** 1: visitors may ask to add the member's WeChat */
  wechat: number
  /** what they then write */
  hello_wechat: string
  /** 0 any, 1 male, 2 female */
  gender: number
  age_ranges: string[]
  resideprovince: string
  residecities: string[]
  residedists: string[]
  /** see categories.ts */
  industry_categories: string[]
  occupation_categories: string[]
}

/** As servers keep it: lists may be stored as texts. */
export type StoredTarget = { [Field in keyof CooperationTarget]?: CooperationTarget[Field] extends string[] ? string[] | string : CooperationTarget[Field] }
