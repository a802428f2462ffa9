import type { Category } from '@/components/forms/CategoryCard/categoryCard.dto'
import type { GroupCategory } from '@/core/groups/groups.dto'
import type { StarFields } from '@/shared/crowdOrder'

/** 1 or 0; some installations send "true", "yes" or "on" for 1. */
type Flag = number | string | boolean | null

/** A member of the premium network, as "group/crowdusers" sends them. Lists are joined by ",". */
export interface CrowdUser extends StarFields {
  uid: number | string
  nickname?: string
  avatar?: string
  /** number of followers */
  friend_count?: number | string
  authenticated?: Flag
  self_intro?: string
  lookingfor?: string
  interest?: string
  /** category codes or names */
  occupation_tags?: string
  occupation_categories?: string
  industry_tags?: string
  resource_provided_tags?: string
  resource_needed_tags?: string
  cooperation_way_tags?: string
  has_active_exposure?: Flag
  is_friend?: Flag
  /** strangers may send messages */
  accept_private?: Flag
  is_following?: Flag
  is_fan?: Flag
  is_mutual?: Flag
  online?: Flag
  /** 0 unknown, 1 male, 2 female */
  gender?: number | string
}

export interface CrowdPage {
  title?: string
  list: CrowdUser[]
  has_more: number
}

/** The reply of "group/categorydata" about the premium network. */
export interface CrowdCategoryData {
  groupCategory: GroupCategory[]
  occupationTags: Category[]
}
