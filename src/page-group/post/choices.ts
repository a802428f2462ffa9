import { isRecord } from '@/shared/values'

/* The lists that a group's category, tags and industry are chosen from. Servers write them as lists, records or texts. */

export interface Choice {
  id: number | string
  name: string
}

export interface IndustryNode extends Choice {
  options: Choice[]
}

const asId = (value: unknown): number | string => /^\d+$/.test(String(value).trim()) ? Number(value) : String(value)

const pieces = (text: string) => text.split(',').map(piece => piece.trim()).filter(Boolean)

/** With their keys where there are any. */
function entriesOf(value: unknown): [key: string | undefined, entry: unknown][] {
  if (isRecord(value))
    return Object.entries(value)
  const list: unknown[] = typeof value === 'string' ? pieces(value) : Array.isArray(value) ? value : []
  return list.map(entry => [undefined, entry])
}

const nameOf = (entry: unknown) => String((isRecord(entry) ? entry.name || entry.title || entry.label : entry) || '')

/** Entries without a name are left out, and those without an id are known by their place, the first being 1. */
export function readChoices(value: unknown): Choice[] {
  return entriesOf(value).map(([key, entry], index) => {
    const own = isRecord(entry) && (entry.id || entry.value || entry.key)
    return { id: asId(own || key || index + 1), name: nameOf(entry) }
  }).filter(({ name }) => name)
}

export const readTags = (value: unknown): string[] => entriesOf(value).map(([, entry]) => nameOf(entry)).filter(Boolean)

/** The tags that a group has: without blanks and repeats, at most three. */
export function chosenTags(tags: unknown): string[] {
  const list = Array.isArray(tags) ? tags.map(String) : String(tags ?? '').split(',')
  return [...new Set(list.map(tag => tag.trim()).filter(Boolean))].slice(0, 3)
}

export function readIndustries(value: unknown): IndustryNode[] {
  return Array.isArray(value)
    ? value.filter(isRecord).map(({ id, name, tags, children }) => {
        const options = Array.isArray(tags) && tags.length ? tags : children
        return { id: asId(id), name: String(name ?? ''), options: readChoices(options) }
      })
    : []
}

/** The category by its id, or by its name as older groups have it. */
export function findCategory(categories: Choice[], category: unknown): Choice | undefined {
  const text = String(category ?? '').trim()
  return categories.find(({ id, name }) => /^\d+$/.test(text) && Number(text) > 0 ? Number(id) === Number(text) : name === text)
}

interface IndustryChoice {
  /** position of the branch that is open, -1 for none */
  branch: number
  industry: number | string
  text: string
}

export function chooseIndustry(tree: IndustryNode[], id: number | string, branch = -1): IndustryChoice {
  const places = [branch, ...tree.keys()]
  const at = places.find(place => tree[place]?.options.some(option => option.id === id)) ?? -1
  const option = tree[at]?.options.find(option => option.id === id)
  return { branch: option ? at : branch, industry: id, text: option ? `${tree[at]!.name} - ${option.name}` : '' }
}

/** An industry is the id of an option, or words in which the names of a branch and an option occur. */
export function matchIndustry(tree: IndustryNode[], industry: unknown): IndustryChoice {
  const words = String(industry ?? '').trim()
  if (!words || /^0+$/.test(words))
    return { branch: -1, industry: 0, text: '' }
  if (/^\d+$/.test(words))
    return chooseIndustry(tree, Number(words))
  const branches = [...tree.entries()].filter(([, { name }]) => name && words.includes(name))
  for (const [branch, { options }] of branches) {
    const option = options.find(({ name }) => words.includes(name))
    if (option)
      return chooseIndustry(tree, option.id, branch)
  }
  return { branch: branches.at(-1)?.[0] ?? -1, industry: words, text: words }
}
