import { fileURLToPath } from 'node:url'
import { gzipSync } from 'node:zlib'
import vue from '@vitejs/plugin-vue'
import unocss from 'unocss/vite'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import { homeScreen } from './scripts/homeScreen.ts'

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

/** What src/beginning.ts needs. */
const beginning = /src\/(?:beginning|siteConfig|core\/(?:firstQuestion|routeAddress)|platform\/(?:askedAhead|decoded|httpReply|osName|storage|pages\/address))\.ts$|node_modules\/idb-keyval\//

/** It runs at once, and not after the app's style sheets and larger scripts. */
function beginFirst(): Plugin {
  return {
    name: 'begin-first',
    apply: 'build',
    generateBundle(_, bundle) {
      const file = Object.values(bundle).find(file => file.type === 'chunk' && file.name === 'beginning')
      if (file?.type !== 'chunk' || file.imports.length)
        this.error(`src/beginning.ts must come in a file of its own, and that needs ${file?.type === 'chunk' ? file.imports.join(', ') : 'a group'}. Add to \`beginning\` what it imports.`)
    },
    transformIndexHtml: {
      order: 'post',
      handler(html) {
        const [tag = ''] = html.match(/<script[^>]+\/beginning-[^<]+<\/script>\s*/) ?? []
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
          if (file.type === 'chunk' && ['beginning', 'libraries', 'start'].includes(file.name))
            file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
        }
      },
    },
  }
}

/** The icons' font lies within their style sheet. The other copy, on a foreign host, would tell it who opens the app. */
function ownFonts(): Plugin {
  return {
    name: 'own-fonts',
    enforce: 'pre',
    transform: (code, id) => id.includes('vant/es/icon/index.css') ? code.replace(/,\s*url\(\/\/[^)]+\)\s*format\("woff"\)/, '') : undefined,
  }
}

/** The name of a shared file lists all pages that need it. */
const shortName = (name: string) => name.replace(/(?:~.*|\.\w+)$/, '')

export default defineConfig({
  plugins: [vue(), unocss(), ownFonts(), startSize(), beginFirst(), compiledAhead(), homeScreen()],
  resolve: {
    alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) },
  },
  build: {
    target: 'es2022',
    rolldownOptions: {
      output: {
        chunkFileNames: ({ name }) => `assets/${shortName(name)}-[hash].js`,
        assetFileNames: ({ names: [name = ''] }) => `assets/${shortName(name)}-[hash][extname]`,
        codeSplitting: {
          // Few larger files load sooner than many small ones. The start is whatever main.ts imports.
          groups: [
            { name: 'beginning', test: beginning },
            { name: 'libraries', tags: ['$initial'], test: /node_modules/ },
            { name: 'start', tags: ['$initial'] },
            { name: 'shared', minShareCount: 2, entriesAware: true, entriesAwareMergeThreshold: 20_000 },
          ],
        },
      },
    },
  },
  test: {
    globalSetup: 'scripts/scratchFolder.ts',
    restoreMocks: true,
    silent: 'passed-only',
    // A busy machine is slow, not broken.
    testTimeout: 20_000,
    projects: [
      {
        extends: true,
        test: {
          name: 'app',
          include: ['src/**/*.test.ts'],
          environment: 'happy-dom',
          // Each file has its own modules, but not its own worker, which would read the DOM library anew.
          pool: 'vmThreads',
          // The widgets import their style sheets, which Node alone can't read.
          server: { deps: { inline: ['vant'] } },
        },
      },
      {
        extends: true,
        // Each test starts a server of its own, so their files can share the modules.
        test: { name: 'server', include: ['server/**/*.test.ts'], environment: 'node', pool: 'threads', isolate: false },
      },
    ],
  },
})
