import { isRecord, textOf } from '@/shared/values'

/* The options for a group's category, tags and industry. Servers send them as arrays, objects or comma-separated texts. */

export interface Choice {
  id: number | string
  name: string
}

export interface IndustryNode extends Choice {
  options: Choice[]
}

const asId = (value: unknown): number | string => /^\d+$/.test(String(value).trim()) ? Number(value) : String(value)

const splitTags = (text: string) => text.split(',').map(piece => piece.trim()).filter(Boolean)

/** The entries of a list, with their keys if it is an object. */
function entriesOf(value: unknown): [key: string | undefined, entry: unknown][] {
  if (isRecord(value))
    return Object.entries(value)
  const list: unknown[] = typeof value === 'string' ? splitTags(value) : Array.isArray(value) ? value : []
  return list.map(entry => [undefined, entry])
}

const nameOf = (entry: unknown) => String((isRecord(entry) ? entry.name || entry.title || entry.label : entry) || '')

/** Drops entries without a name. Entries without an id get their position as id, starting at 1. */
export function readChoices(value: unknown): Choice[] {
  return entriesOf(value).map(([key, entry], index) => {
    const own = isRecord(entry) && (entry.id || entry.value || entry.key)
    return { id: asId(own || key || index + 1), name: nameOf(entry) }
  }).filter(({ name }) => name)
}

export const readTags = (value: unknown): string[] => entriesOf(value).map(([, entry]) => nameOf(entry)).filter(Boolean)

/** The tags of a group, without blanks and duplicates, at most three. */
export function chosenTags(tags: unknown): string[] {
  const list = Array.isArray(tags) ? tags.map(textOf) : textOf(tags).split(',')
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

/** Finds the category by its id, or by its name, which older groups store. */
export function findCategory(categories: Choice[], category: unknown): Choice | undefined {
  const text = String(category ?? '').trim()
  return categories.find(({ id, name }) => /^\d+$/.test(text) && Number(text) > 0 ? Number(id) === Number(text) : name === text)
}

interface IndustryChoice {
  /** index of the open branch, -1 for none */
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

/** Finds the industry by the id of an option, or by a text that contains the names of a branch and an option. */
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
