import { toInteger } from '@/core/values'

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

export type StoredTarget = Partial<Record<keyof CooperationTarget, unknown>>

const whole = (value: unknown, absent: number) => value === undefined || value === null ? absent : toInteger(value)

/** Lists may be stored as texts. */
function listOf(value: unknown): string[] {
  const list = Array.isArray(value) ? value : typeof value === 'string' ? value.split(',') : []
  return list.map(item => String(item).trim()).filter(Boolean)
}

export function targetOf(stored: StoredTarget = {}): CooperationTarget {
  return {
    status: whole(stored.status, 0),
    wechat: whole(stored.wechat, 1),
    hello_wechat: String(stored.hello_wechat ?? ''),
    gender: whole(stored.gender, 0),
    age_ranges: listOf(stored.age_ranges),
    resideprovince: String(stored.resideprovince ?? ''),
    residecities: listOf(stored.residecities),
    residedists: listOf(stored.residedists),
    industry_categories: listOf(stored.industry_categories),
    occupation_categories: listOf(stored.occupation_categories),
  }
}
