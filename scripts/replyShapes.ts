import { relative, resolve } from 'node:path'
import MagicString from 'magic-string'
import type { Plugin } from 'vite'
import { ReplyTypes, type Use } from './replyTypes.ts'

const address = 'virtual:shapes/'

/** Rebuilds a file when the types of its replies change. */
function watch(build: { addWatchFile: (path: string) => void }, uses: Use[]) {
  uses.flatMap(({ shape }) => [...shape.sources]).forEach(source => build.addWatchFile(source))
}

/**
 * Converts each reply to the type that its request declares: `core.get<FanList>('friend/fans')` becomes `shaped(shape
 * of FanList, core.get<FanList>('friend/fans'))`. The same applies to calls of all functions whose comment contains
 * `@shaped`. `shapeOf<FanList>()` gives only the shape. See src/core/shapes.ts for the conversion.
 *
 * The build fails where a reply is read that can't be converted: the local server's own replies would hide the fault.
 */
export function replyShapes(): Plugin {
  let types: ReplyTypes | undefined
  let changed: string[] = []

  function findingsIn(path: string) {
    if (!types || changed.length)
      types = new ReplyTypes(types, changed)
    changed = []
    return types.in(path)
  }

  return {
    name: 'reply-shapes',
    enforce: 'pre',
    resolveId: id => id.startsWith(address) ? `\0${id}` : undefined,

    load(id) {
      if (!id.startsWith(`\0${address}`))
        return
      const { uses } = findingsIn(resolve(id.slice(address.length + 1)))
      watch(this, uses)
      const shapes = uses.map(({ shape: { root, records } }, at) => `export const $${at} = /*#__PURE__*/ new Shape(${JSON.stringify(root)}, ${JSON.stringify(records)})`)
      return ['import { Shape } from "@/core/shapes"', ...shapes].join('\n')
    },

    transform(code, id) {
      if (!/\/src\/.*\.(?:ts|vue)$/.test(id))
        return
      const { uses, faults } = findingsIn(id)
      // Tests look at replies as they come.
      if (faults.length && !id.endsWith('.test.ts'))
        this.error(faults.join('\n'))
      if (!uses.length)
        return
      const text = new MagicString(code)
      for (const [at, { start, end, kind }] of uses.entries()) {
        if (kind === 'shape')
          text.update(start, end, `$${at}`)
        else
          text.appendRight(start, kind === 'promise' ? `$shaped($${at}, ` : `$${at}.take(`).appendLeft(end, ')')
      }
      const imports = `import { shaped as $shaped } from '@/core/shapes'; import { ${uses.map((_, at) => `$${at}`).join(', ')} } from '${address}${relative('.', id)}';`
      const opening = id.endsWith('.vue') ? /<script[^>]*>/.exec(code) : undefined
      text.appendLeft(opening ? opening.index + opening[0].length : 0, imports)
      watch(this, uses)
      return { code: text.toString(), map: text.generateMap({ hires: true }) }
    },

    watchChange(id) {
      if (/\.(?:ts|vue)$/.test(id))
        changed.push(id)
    },
  }
}
