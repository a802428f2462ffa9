import { hasIcon } from './icons'
import { Colors, gradients } from './namedColors'

/** The classes that servers and members may name for texts, tags and buttons; all others would let them lay elements over the page. */
export const namedClasses = [
  ...Colors.flatMap(name => [`bg-${name}`, `text-${name}`, `border-${name}`, `line-${name}`]),
  ...Object.keys(gradients).map(name => `bg-gradual-${name}`),
  'nobg',
  'transparent',
  'round',
  'padding-sm',
  'margin-tb-sm',
  'margin-right-xs',
]

const named = new Set(namedClasses)
const wordsOf = (given: unknown) => typeof given === 'string' ? given.split(/\s+/) : []

/** The known ones of the classes that a server or a member names. */
export const knownClasses = (given: unknown): string => wordsOf(given).filter(name => named.has(name)).join(' ')

/** The class of an icon that a server or a member names, with its colours. */
export function knownIcon(given: unknown, otherwise = 'cuIcon-link'): string {
  return `${wordsOf(given).find(hasIcon) ?? otherwise} ${knownClasses(given)}`.trimEnd()
}
