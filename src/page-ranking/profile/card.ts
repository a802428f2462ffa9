import type { Category } from '@/components/forms/CategoryCard/categoryCard.dto'
import { isRecord, textOf } from '@/shared/values'
import type { CardFields, CardMember, CardProfile, Identity, Listed } from './profile.dto'

/** Splits a text at ",", and takes a list as it is. */
function piecesOf(value: Listed | undefined): string[] {
  const pieces = Array.isArray(value) ? value : String(value ?? '').split(',')
  return pieces.map(String).filter(Boolean)
}

export const identitiesOf = ({ occupation }: CardFields): string[] => piecesOf(occupation)

/** The tags of the chosen identities, without duplicates. */
export function availableTags(occupations: Identity[], chosen: string[]): string[] {
  return [...new Set(occupations.filter(({ title }) => chosen.includes(title)).flatMap(({ tags }) => tags))]
}

/** The chosen option values or category codes. The older field counts if `value` is missing or an empty text. */
export function choicesOf(value: Listed | undefined, older?: Listed): string[] {
  return piecesOf(value === undefined || value === null || value === '' ? older : value).map(piece => piece.trim()).filter(Boolean)
}

/**
 * The id of the category that is open at first: the parent of the first chosen child, else the first category chosen as
 * a whole.
 */
export function openParent(codes: string[], tree: Category[]): number {
  const child = codes.map(code => code.split('_')).find(parts => parts.length === 2 && Number.parseInt(parts[0]!, 10) > 0)
  const parent = Number.parseInt(child?.[0] ?? (codes[0]?.includes('_') ? '' : codes[0] ?? ''), 10)
  return tree.find(({ id }) => id === parent)?.id ?? 0
}

/** The two parts of a brand link. */
export function linkOf({ brand_link, brand_link_name = '', brand_link_url = '' }: CardMember) {
  try {
    const link: unknown = JSON.parse(brand_link || '""')
    return isRecord(link) ? { name: textOf(link.name), url: textOf(link.url) } : { name: brand_link_name, url: brand_link_url }
  }
  catch {
    return { name: brand_link_name, url: brand_link_url }
  }
}

/** The link to save. If only one part is filled in, the old link stays. */
export function keptLink({ name, url }: { name: string, url: string }, before = ''): string {
  if (name && url)
    return JSON.stringify({ name, url })
  return name || url ? before : ''
}

/** The message for the first field that is missing. */
export function validationError({ occupations, requires, memberData }: Pick<CardProfile, 'occupations' | 'requires' | 'memberData'>, profile: CardFields, member: CardMember): string | undefined {
  if (memberData && !member.wechat_no)
    return '请填写微信号'
  const isAsked = requires.includes('occupationmulti') && availableTags(occupations, identitiesOf(profile)).length > 0
  return isAsked && !profile.tags?.length ? '请至少选择一个专属标签' : undefined
}
