/** The people whom a member would like to work with. An empty list means no limit. */
export interface CooperationTarget {
  /** 1: recommendations use these criteria */
  status: number
  /** 1: visitors may ask to add the member's WeChat */
  wechat: number
  /** the text that visitors write then */
  hello_wechat: string
  /** 0 any, 1 male, 2 female */
  gender: number
  age_ranges: string[]
  resideprovince: string
  residecities: string[]
  residedists: string[]
  /** category codes, see CategoryCard/categories.ts */
  industry_categories: string[]
  occupation_categories: string[]
}

/** The record as sent by servers: lists may be texts joined by ",". */
export type StoredTarget = { [Field in keyof CooperationTarget]?: CooperationTarget[Field] extends string[] ? string[] | string : CooperationTarget[Field] }
