import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import unocss from 'unocss/vite'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import { buildTarget, noLookbehind, noTopLevelAwait } from './scripts/browserFloor.ts'
import { floorStyles } from './scripts/floorStyles.ts'
import { homeScreen } from './scripts/homeScreen.ts'
import { bootstrap, quickStart } from './scripts/quickStart.ts'
import { replyShapes } from './scripts/replyShapes.ts'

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
  // The inspector of UnoCSS would be one more service that the development server offers to the network.
  plugins: [vue(), unocss({ inspector: false }), ownFonts(), quickStart(), homeScreen(), floorStyles(), noLookbehind(), noTopLevelAwait(), replyShapes()],
  resolve: {
    alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) },
  },
  build: {
    target: buildTarget,
    // What the call service brings is that large, and only calls load it.
    chunkSizeWarningLimit: 1000,
    rolldownOptions: {
      output: {
        chunkFileNames: ({ name }) => `assets/${shortName(name)}-[hash].js`,
        assetFileNames: ({ names: [name = ''] }) => `assets/${shortName(name)}-[hash][extname]`,
        codeSplitting: {
          // Few larger files load sooner than many small ones. The start is whatever main.ts imports. The parts that only some
          // pages share are merged while they are small: with each merge, pages load more that they don't need.
          groups: [
            { name: 'bootstrap', test: bootstrap },
            { name: 'libraries', tags: ['$initial'], test: /node_modules/ },
            { name: 'start', tags: ['$initial'] },
            { name: 'common', minShareCount: 10 },
            { name: 'shared', minShareCount: 2, entriesAware: true, entriesAwareMergeThreshold: 5000 },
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
        test: { name: 'server', include: ['{server,scripts}/**/*.test.ts'], environment: 'node', pool: 'threads', isolate: false },
      },
    ],
  },
})
