import { relative, resolve } from 'node:path'
import MagicString from 'magic-string'
import type { Plugin } from 'vite'
import { ReplyTypes } from './replyTypes.ts'

const address = 'virtual:shapes/'

/**
 * Takes each reply into the shape that its call declares: `core.get<FanList>('friend/fans')` becomes
 * `shaped(shape of FanList, core.get<FanList>('friend/fans'))`, and so does a call of any function whose comment says
 * `@shaped`. `shapeOf<FanList>()` gives the shape alone. What shapes do stands in src/core/shapes.ts.
 */
export function replyShapes(): Plugin {
  let types: ReplyTypes | undefined
  const usesIn = (path: string) => (types ??= new ReplyTypes()).in(path)

  return {
    name: 'reply-shapes',
    enforce: 'pre',
    resolveId: id => id.startsWith(address) ? `\0${id}` : undefined,

    load(id) {
      if (!id.startsWith(`\0${address}`))
        return
      const uses = usesIn(resolve(id.slice(address.length + 1)))
      const shapes = uses.map(({ shape: { root, records } }, at) => `export const $${at} = /*#__PURE__*/ new Shape(${JSON.stringify(root)}, ${JSON.stringify(records)})`)
      return ['import { Shape } from "@/core/shapes"', ...shapes].join('\n')
    },

    transform(code, id) {
      if (!/\/src\/.*\.(?:ts|vue)$/.test(id))
        return
      const uses = usesIn(id)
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
      for (const source of uses.flatMap(({ shape }) => [...shape.sources]))
        this.addWatchFile(source)
      return { code: text.toString(), map: text.generateMap({ hires: true }) }
    },

    watchChange(id) {
      if (/\.(?:ts|vue)$/.test(id))
        types = undefined
    },
  }
}
