import { childrenOf } from '@/components/forms/CategoryCard/categories'
import type { Category } from '@/components/forms/CategoryCard/categoryCard.dto'
import { userStarLevel } from '@/shared/crowdOrder'
import { toInteger } from '@/shared/values'
import type { FollowRelation } from '@/utils/members/follow'
import type { CrowdUser } from './crowd.dto'

/** A member in the lists of the premium network. */
export interface RankUser extends FollowRelation {
  uid: number
  name: string
  avatar: string
  stars: number
  isExposed: boolean
  isVerified: boolean
  isFriend: boolean
  /** strangers may send messages */
  acceptsTalk: boolean
  isOnline: boolean
  fans: number
  /** a value of `genderOptions` */
  gender: string
  about: CrowdUser
}

export function flag(value: unknown): boolean {
  return ['true', 'yes', 'on'].includes(String(value ?? '').trim().toLowerCase()) || Number(value) === 1
}

export function mapRankUser(user: CrowdUser): RankUser {
  const uid = toInteger(user.uid)
  return {
    uid,
    name: user.nickname || `用户${uid}`,
    avatar: user.avatar ?? '',
    stars: userStarLevel(user),
    isExposed: flag(user.has_active_exposure),
    isVerified: flag(user.authenticated),
    isFriend: flag(user.is_friend),
    acceptsTalk: flag(user.accept_private),
    isOnline: flag(user.online),
    fans: toInteger(user.friend_count),
    gender: String(user.gender || 0),
    is_following: flag(user.is_following),
    is_fan: flag(user.is_fan),
    is_mutual: flag(user.is_mutual),
    about: user,
  }
}

/** Whether the member has set an avatar and a nickname. */
export function isRankUserProfileComplete({ avatar, name }: RankUser): boolean {
  return avatar.trim() !== '' && name.trim() !== '' && name !== '微信用户' && !/^用户\d+$/.test(name)
}

/** Names of categories by their ids. */
export type CategoryNames = Map<string, string>

export function buildCategoryNameMap(tree: Category[] = []): CategoryNames {
  return new Map(tree.flatMap(parent => [parent, ...childrenOf(parent)]).filter(({ id }) => id).map(({ id, name }) => [String(id), name || '']))
}

const tagsIn = (value = '') => value.split(/[,，、]/).map(tag => tag.trim()).filter(Boolean)

const formatProfileTags = (value?: string) => tagsIn(value).join('、')

/** `code` is an occupation's name, a category id, or the ids of a parent and its child as "12_34". */
function resolveOccupationName(code: string, names: CategoryNames): string {
  const [parent = '', child = parent] = code.split('_').map(id => id.trim())
  return names.get(code) ?? names.get(child) ?? names.get(parent) ?? code
}

const MAX_OCCUPATIONS = 3

function formatOccupationTags(value: string | undefined, names: CategoryNames): string {
  const known = tagsIn(value).map(code => resolveOccupationName(code, names)).filter(Boolean)
  return [...new Set(known)].slice(0, MAX_OCCUPATIONS).join('、')
}

interface TagCategory {
  name: string
  /** the label in the member's row, when it differs from `name` */
  heading?: string
  text: (user: CrowdUser, names: CategoryNames) => string | undefined
}

/** The topics that the second line of a member's row can show. */
export const PROFILE_TAG_CATEGORIES: TagCategory[] = [
  { name: '职业身份', text: (user, names) => formatOccupationTags(user.occupation_tags || user.occupation_categories, names) },
  { name: '交友目的', text: user => user.lookingfor || user.self_intro },
  { name: '兴趣爱好', text: user => user.interest || formatProfileTags(user.industry_tags) },
  { name: '对方资源', heading: '我的资源', text: user => formatProfileTags(user.resource_provided_tags) },
  { name: '对方需求', heading: '我的需求', text: user => formatProfileTags(user.resource_needed_tags) },
  { name: '合作方式', text: user => formatProfileTags(user.cooperation_way_tags) },
]

/** The second line of a member's row. Without a category, or without a text for it, a general description. */
export function getPrefDesc({ about, isVerified }: RankUser, category: TagCategory | undefined, names: CategoryNames): string {
  const text = category?.text(about, names)
  return category && text ? `${category.heading ?? category.name}: ${text}` : isVerified ? '优质领域认证用户' : '优质领域用户'
}
