import type { Category } from '@/components/forms/CategoryCard/categoryCard.dto'
import type { FormField } from '@/components/forms/diyform/fields'

/** A role that members can choose, with the tags that belong to it. */
export interface Identity {
  title: string
  tags: string[]
}

/** A kind of resource or of cooperation. */
export interface CardOption {
  value: string
  name: string
}

/** It also holds the value of each form field that the server defines, by the field's id. */
export interface CardFields {
  /** titles of identities, as a list or joined by "," */
  occupation?: string | string[]
  tags?: string[]
  /** stored paths */
  cover?: string
  pics?: string[]
  [field: string]: unknown
}

/** Some servers send a list, others a text joined by ",". */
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
  /** fields of earlier versions, used if the newer ones are missing */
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
