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

const listOf = (value: string[] | string = []) =>
  (typeof value === 'string' ? value.split(',') : value).map(item => item.trim()).filter(Boolean)

export function targetOf(stored: StoredTarget = {}): CooperationTarget {
  const { status = 0, wechat = 1, hello_wechat = '', gender = 0, resideprovince = '' } = stored
  return {
    status,
    wechat,
    hello_wechat,
    gender,
    age_ranges: listOf(stored.age_ranges),
    resideprovince,
    residecities: listOf(stored.residecities),
    residedists: listOf(stored.residedists),
    industry_categories: listOf(stored.industry_categories),
    occupation_categories: listOf(stored.occupation_categories),
  }
}
