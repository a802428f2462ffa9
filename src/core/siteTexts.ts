import { builtInTexts } from './builtInTexts'
import { state } from './state'

/** The installation's own text for a key, else `fallback`. Each {name} placeholder is filled in once. */
export function siteWords(key: string, fallback: string, values: Record<string, string | number> = {}): string {
  const own: unknown = state.langs[key]
  const text = typeof own === 'string' && own ? own : fallback
  // Through a function, since "$&" in a value would be read as a pattern.
  return Object.entries(values).reduce((filled, [name, value]) => filled.replace(`{${name}}`, () => String(value)), text)
}

/** The same for a text that is built in. */
export const siteText = (key: keyof typeof builtInTexts, values?: Record<string, string | number>) => siteWords(key, builtInTexts[key], values)
