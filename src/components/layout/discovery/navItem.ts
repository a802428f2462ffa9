import { hasIcon } from '@/theme/icons'
import { ColorList } from '@/theme/namedColors'
import type { DiscoveryNavItem } from './discovery.dto'

/** Our icons for the names of another icon set. */
const aliases: Record<string, string> = {
  'layui-icon-user': 'cuIcon-people',
  'layui-icon-username': 'cuIcon-people',
  'layui-icon-group': 'cuIcon-group',
  'layui-icon-search': 'cuIcon-search',
  'layui-icon-link': 'cuIcon-link',
}

const colors: Record<string, string | undefined> = { ...ColorList, gray: ColorList.grey, pick: ColorList.pink, white: undefined }

/** The class and colour of an icon; a link icon in place of an unknown one. */
export function iconOf({ icon }: Pick<DiscoveryNavItem, 'icon'>): { name: string, color?: string } {
  const classes = String(icon ?? '').split(/\s+/)
  const name = classes.map(name => aliases[name] ?? name).find(hasIcon)
  const color = classes.find(name => name.startsWith('text-'))?.slice('text-'.length)
  return name ? { name, color: color && colors[color] } : { name: 'cuIcon-link', color: ColorList.blue }
}

const groups = [
  ['album/index', 'album/index?friend=1'],
  ['group/index', 'commission/crowd'],
  ['search/index'],
]

/** Groups the items into albums, people, searches and all others. Each group keeps the server's order. */
export function grouped(items: DiscoveryNavItem[]) {
  const [albums = [], people = [], searches = []] = groups.map(urls => items.filter(({ url }) => urls.includes(url)))
  return { albums, people, searches, rest: items.filter(({ url }) => !groups.flat().includes(url)) }
}
