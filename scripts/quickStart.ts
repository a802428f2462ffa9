import { promisify } from 'node:util'
import { brotliCompress, constants, gzipSync } from 'node:zlib'
import type { Plugin } from 'vite'

/** Compressed bytes of script that a phone loads before it shows anything. */
const mostStartScript = 150 * 1024

/** A page that the start imports by mistake would make every start slower, and nobody would notice. */
function startSize(): Plugin {
  return {
    name: 'start-size',
    apply: 'build',
    generateBundle(_, bundle) {
      const names = new Set(Object.values(bundle).filter(file => file.type === 'chunk' && file.isEntry).map(({ fileName }) => fileName))
      let size = 0
      // Grows while it is read: by what each file imports.
      for (const name of names) {
        const file = bundle[name]
        if (file?.type !== 'chunk')
          continue
        size += gzipSync(file.code).length
        file.imports.forEach(imported => names.add(imported))
      }
      if (size > mostStartScript)
        this.error(`The first screen needs ${Math.round(size / 1024)} KB of script, more than ${mostStartScript / 1024}. Load with import() what it doesn't show.`)
    },
  }
}

/** What src/bootstrap.ts needs. */
export const bootstrap = /src\/(?:bootstrap|siteConfig|core\/(?:earlyConfiguration|routeAddress)|platform\/(?:prefetch|decoded|httpReply|osName|storage|pages\/address))\.ts$|node_modules\/idb-keyval\//

/** It runs at once, and not after the app's style sheets and larger scripts. */
function beginFirst(): Plugin {
  return {
    name: 'begin-first',
    apply: 'build',
    generateBundle(_, bundle) {
      const file = Object.values(bundle).find(file => file.type === 'chunk' && file.name === 'bootstrap')
      if (file?.type !== 'chunk' || file.imports.length)
        this.error(`src/bootstrap.ts must come in a file of its own, and that needs ${file?.type === 'chunk' ? file.imports.join(', ') : 'a group'}. Add to \`bootstrap\` what it imports.`)
    },
    transformIndexHtml: {
      order: 'post',
      handler(html) {
        const [tag = ''] = html.match(/<script[^>]+\/bootstrap-[^<]+<\/script>\s*/) ?? []
        return html.replace(tag, '').replace('<script', `${tag.replace('<script', '<script async')}<script`)
      },
    },
  }
}

/** Browsers compile the start's functions while its files arrive, and not one by one while a member waits for the screen. */
function compiledAhead(): Plugin {
  return {
    name: 'compiled-ahead',
    apply: 'build',
    enforce: 'post',
    generateBundle: {
      order: 'post',
      handler(_, bundle) {
        for (const file of Object.values(bundle)) {
          if (file.type === 'chunk' && ['bootstrap', 'libraries', 'start'].includes(file.name))
            file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
        }
      },
    },
  }
}

/** Compressed once and well, instead of quickly for each phone. */
function compressed(): Plugin {
  const compress = promisify(brotliCompress)
  return {
    name: 'compressed',
    apply: 'build',
    enforce: 'post',
    generateBundle: {
      order: 'post',
      async handler(_, bundle) {
        await Promise.all(Object.values(bundle).filter(({ fileName }) => /\.(?:js|css)$/.test(fileName)).map(async (file) => {
          const text = Buffer.from(file.type === 'chunk' ? file.code : file.source)
          const source = await compress(text, { params: { [constants.BROTLI_PARAM_SIZE_HINT]: text.length } })
          this.emitFile({ type: 'asset', fileName: `${file.fileName}.br`, source })
        }))
      },
    },
  }
}

/** All that lets the app show something soon. */
export const quickStart = (): Plugin[] => [startSize(), beginFirst(), compiledAhead(), compressed()]
