import type { GroupCategory } from '@/core/groups/groups.dto'
import { isRecord } from '@/shared/values'

/** A category with its name and a picture or an icon class. */
export interface CategoryTab {
  id: number
  name: string
  icon: string
  iconIsImage: boolean
  iconClass: string
}

const fallbackIcons = ['light', 'vipcard', 'female', 'like', 'read', 'cart', 'notice', 'phone', 'emoji', 'footprint', 'people', 'videofill', 'redpacket', 'goods', 'settings']

/** Our icons for the names of another icon set that servers use. */
const iconAliases: Record<string, string> = {
  'layui-icon-user': 'people',
  'layui-icon-username': 'people',
  'layui-icon-group': 'group',
  'layui-icon-home': 'home',
  'layui-icon-cart': 'cart',
  'layui-icon-star': 'favorfill',
  'layui-icon-fire': 'hotfill',
  'layui-icon-heart': 'like',
  'layui-icon-location': 'locationfill',
  'layui-icon-search': 'search',
  'layui-icon-set': 'settings',
  'layui-icon-link': 'link',
  'layui-icon-face-smile': 'emoji',
  'layui-icon-bluetooth': 'wifi',
}

const isImage = (icon: string) => /^(?:data:image\/|https?:\/\/|\/\/|\/\S+$|(?:images?|audios|videos)\/)/i.test(icon)

function iconClassOf(icon: string, place: number): string {
  const words = icon.split(/\s+/)
  if (icon.includes('cuIcon'))
    return words.filter(word => word.startsWith('cuIcon')).join(' ') || 'cuIcon-group'
  const name = words.map(word => iconAliases[word]).find(Boolean)
  const unknown = words.filter(word => word.startsWith('layui-icon'))
  if (!name && unknown.length)
    return unknown.join(' ')
  return `cuIcon-${name ?? fallbackIcons[place % fallbackIcons.length]}`
}

const listOf = (value: unknown): GroupCategory[] => Object.values(isRecord(value) || Array.isArray(value) ? value : []) as GroupCategory[]

/** Servers put the list in different places of the reply. */
function categoriesIn(reply: unknown): GroupCategory[] {
  const { groupCategory, data, message } = isRecord(reply) ? reply : {}
  const places = [reply, groupCategory, data, isRecord(data) && data.groupCategory, isRecord(message) && message.groupCategory]
  return places.find((place): place is GroupCategory[] => Array.isArray(place)) ?? []
}

/** The categories of a reply, each followed by its children. `before` holds entries of the page that come first. */
export function categoryTabs(reply: unknown, before: CategoryTab[] = []): CategoryTab[] {
  const flat = categoriesIn(reply).flatMap(category => [category, ...listOf(category.children).filter(({ id }) => id)])
  return [...before, ...flat.map(({ id, name, icon }, index) => {
    const text = String(icon ?? '').trim()
    const iconIsImage = isImage(text)
    return { id: Number(id), name, icon: text, iconIsImage, iconClass: iconIsImage ? '' : iconClassOf(text, before.length + index) }
  })]
}
