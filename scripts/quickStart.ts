import { promisify } from 'node:util'
import { brotliCompress, constants, gzipSync } from 'node:zlib'
import type { Plugin } from 'vite'

/** Maximum size of the compressed scripts that are loaded before the first screen. */
const MAX_START_SCRIPT = 150 * 1024

/** Fails the build when the start imports too much, for example a page by mistake. */
function startSize(): Plugin {
  return {
    name: 'start-size',
    apply: 'build',
    generateBundle(_, bundle) {
      const names = new Set(Object.values(bundle).filter(file => file.type === 'chunk' && file.isEntry).map(({ fileName }) => fileName))
      let size = 0
      // The set grows during the loop by the imports of each file.
      for (const name of names) {
        const file = bundle[name]
        if (file?.type !== 'chunk')
          continue
        size += gzipSync(file.code).length
        file.imports.forEach(imported => names.add(imported))
      }
      if (size > MAX_START_SCRIPT)
        this.error(`The first screen needs ${Math.round(size / 1024)} KB of script, more than ${MAX_START_SCRIPT / 1024}. Load with import() what it doesn't show.`)
    },
  }
}

/** The files of the chunk for src/bootstrap.ts and its imports. */
export const bootstrap = /src\/(?:bootstrap|siteConfig|core\/(?:earlyConfiguration|routeAddress)|platform\/(?:prefetch|decoded|httpReply|osName|storage|transactions|pages\/address))\.ts$|node_modules\/idb-keyval\//

/**
 * Lets each start script run as soon as it is there, instead of when the last one is. The bootstrap script comes first and
 * doesn't wait for style sheets.
 */
function bootstrapFirst(): Plugin {
  return {
    name: 'bootstrap-first',
    apply: 'build',
    generateBundle(_, bundle) {
      const file = Object.values(bundle).find(file => file.type === 'chunk' && file.name === 'bootstrap')
      if (file?.type !== 'chunk' || file.imports.length)
        this.error(`src/bootstrap.ts must come in a file of its own, and that needs ${file?.type === 'chunk' ? file.imports.join(', ') : 'a group'}. Add to \`bootstrap\` what it imports.`)
    },
    transformIndexHtml: {
      order: 'post',
      handler(html) {
        const preload = /<link rel="modulepreload" crossorigin href="([^"]+)">\s*/g
        const files = [...html.matchAll(preload)].map(([, file = '']) => file)
        const first = files.find(file => file.includes('/bootstrap-'))
        const scripts = [first, ...files.filter(file => file !== first)]
          .map(file => `<script ${file === first ? 'async ' : ''}type="module" crossorigin src="${file}"></script>\n    `)
        return html.replace(preload, '').replace('<script', `${scripts.join('')}<script`)
      },
    },
  }
}

/** Lets browsers compile all functions of the start scripts while they load, instead of one by one when they are called. */
function eagerCompilation(): Plugin {
  return {
    name: 'eager-compilation',
    apply: 'build',
    enforce: 'post',
    generateBundle: {
      order: 'post',
      handler(_, bundle) {
        for (const file of Object.values(bundle)) {
          if (file.type === 'chunk' && (file.isEntry || ['bootstrap', 'libraries'].includes(file.name)))
            file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
        }
      },
    },
  }
}

/** Compresses the files at build time with the best quality, instead of quickly for each request. */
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

/** All plugins that make the app start fast. */
export const quickStart = (): Plugin[] => [startSize(), bootstrapFirst(), eagerCompilation(), compressed()]
