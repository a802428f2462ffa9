import type { Identifier } from '@mdn/browser-compat-data/types'
import { type Container, type Declaration, parse } from 'postcss'
import type { Plugin } from 'vite'
import { compatData, isAboveFloor } from './browserFloor.ts'

/** Properties that only refine: a browser that ignores them still shows everything in its place. */
const refinements = /^(?:-webkit-|overscroll-behavior|text-wrap|content-visibility|contain-intrinsic-size|container-type|scrollbar-|overflow-anchor|field-sizing|cursor|resize|font-family)/

const newUnits = /\d(?:cq(?:[whib]|min|max)|[dsl]v(?:[whib]|min|max)|r?lh)\b/g

const matches = (text: string, pattern: RegExp) => text.match(pattern) ?? []

function newInDeclaration(declaration: Declaration): string[] {
  const { properties, types } = compatData().css as Record<'properties' | 'types', Identifier>
  const { prop, parent } = declaration
  const earlier = parent?.nodes.slice(0, parent.index(declaration)).flatMap(node => node.type === 'decl' ? node.prop : []) ?? []
  if (refinements.test(prop) || earlier.includes(`-webkit-${prop}`))
    return []
  if (isAboveFloor(properties[prop]))
    return [prop]
  // A browser falls back to the earlier value, unless the later one has a variable: that is looked at too late.
  if (earlier.includes(prop) && !prop.startsWith('--') && !declaration.value.includes('var('))
    return []
  const value = declaration.value.replace(/url\((?:"[^"]*"|[^)]*)\)/g, '')
  return [
    ...matches(value, /[a-z-]+/g).filter(keyword => isAboveFloor(properties[prop]?.[keyword])),
    ...matches(value, /[a-z-]+(?=\()/g).filter(name => isAboveFloor(types[name] ?? types.color?.[name])),
    ...matches(value, newUnits),
  ]
}

function newIn(container: Container): string[] {
  const { selectors, 'at-rules': atRules } = compatData().css as Record<'selectors' | 'at-rules', Identifier>
  return container.nodes?.flatMap((node) => {
    if (node.type === 'decl')
      return newInDeclaration(node).length ? node.toString() : []
    if (node.type === 'rule')
      return matches(node.selector, /(?<=:)[a-z][a-z-]*/g).some(name => isAboveFloor(selectors[name])) ? node.selector : newIn(node)
    if (node.type === 'atrule' && node.name !== 'supports')
      return isAboveFloor(atRules[node.name]) ? `@${node.name}` : newIn(node)
    return []
  }) ?? []
}

/** What the oldest browsers don't understand in a style sheet, unless it has a fallback or stands within `@supports`. */
export const stylesAboveFloor = (css: string): string[] => newIn(parse(css))

/** Fails the build for such styles, the app's own or a library's. The build adds prefixes, but can't translate these. */
export function floorStyles(): Plugin {
  return {
    name: 'floor-styles',
    apply: 'build',
    enforce: 'post',
    generateBundle(_, bundle) {
      const found = Object.values(bundle).flatMap(file => file.type === 'asset' && file.fileName.endsWith('.css') ? stylesAboveFloor(Buffer.from(file.source).toString()) : [])
      if (found.length)
        this.error(`The oldest browsers that the app runs in don't understand these styles. Do without them, or put them within @supports:\n${found.join('\n')}`)
    },
  }
}
