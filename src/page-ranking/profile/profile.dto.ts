import type { Category } from '@/components/forms/CategoryCard/categoryCard.dto'
import type { FormField } from '@/components/forms/diyform/fields'

/** What somebody is, with the tags that only they may choose. */
export interface Identity {
  title: string
  tags: string[]
}

/** A kind of resource or of cooperation. */
export interface CardOption {
  value: string
  name: string
}

/** Besides these, the value of each field that the server describes, by its id. */
export interface CardFields {
  /** titles of identities; a text joins them by "," */
  occupation?: string | string[]
  tags?: string[]
  /** stored paths */
  cover?: string
  pics?: string[]
  [field: string]: unknown
}

/** Servers write a list as one, or join it by ",". */
export type Listed = string | number | (string | number)[]

export interface CardMember {
  wechat_no?: string
  /** JSON text of a `name` and a `url` */
  brand_link?: string
  brand_link_name?: string
  brand_link_url?: string
  self_intro?: string
  /** codes, see categories.ts */
  occupation_categories?: Listed
  industry_categories?: Listed
  /** the same from earlier versions, read where the newer ones are missing */
  occupation_tags?: Listed
  industry_tags?: Listed
  resideprovince?: string
  residecities?: string[]
  residedists?: string[]
  /** values of options */
  resource_provided_tags?: Listed
  resource_needed_tags?: Listed
  cooperation_way_tags?: Listed
  provide_other?: string
  need_other?: string
  mode_other?: string
  history_achievement?: string
  /** addresses */
  achievement_images?: string[]
  benefits?: string
  /** address */
  wechat_qrcode?: string
}

/** The reply of "ranking/profile": the member's business card, and what there is to choose from. */
export interface CardProfile {
  title: string
  /** "pics" asks for a cover and photos, "occupationmulti" for identities with their tags */
  requires: string[]
  formFields: FormField[]
  profile: CardFields
  /** addresses of the pictures in `profile` */
  nearinfo: { cover: string, pics: string[] }
  occupations: Identity[]
  occupationTags: Category[]
  industryTags: Category[]
  provideList: CardOption[]
  needList: CardOption[]
  modeList: CardOption[]
  /** absent where the site has no such cards */
  memberData?: CardMember
}
