import { readdirSync } from 'node:fs'
import stylistic from '@stylistic/eslint-plugin'
import { createTypeScriptImportResolver } from 'eslint-import-resolver-typescript'
import compat from 'eslint-plugin-compat'
import es from 'eslint-plugin-es-x'
import { importX } from 'eslint-plugin-import-x'
import vue from 'eslint-plugin-vue'
import { tsImport } from 'tsx/esm/api'
import ts from 'typescript-eslint'

const { newMethods } = await tsImport('./scripts/browserFloor.ts', import.meta.url)

const features = readdirSync('src', { withFileTypes: true }).flatMap(({ name }) => {
  if (name === 'pages')
    return readdirSync('src/pages').map(feature => `src/pages/${feature}`)
  return /^(page-|data-center$)/.test(name) ? [`src/${name}`] : []
})
/** Properties whose names the pages write as they were given. */
const givenNames = ['ShowPicker', 'Showconfirm', 'Barborder', 'Search', 'Mode', 'AddUrl', 'Users']

const common = ['src/components', 'src/composables', 'src/theme', 'src/utils']
const top = ['src/App.vue', 'src/main.ts', 'src/pages.ts']

/** Imports point one way: platform, then core, socket and store, then what features have in common, then features, which don't know each other. */
const zones = [
  { target: 'src/platform', from: ['src/core', 'src/qamsocket', 'src/store', ...common, ...features, ...top] },
  { target: ['src/core', 'src/qamsocket', 'src/store'], from: [...common, ...features, ...top] },
  { target: common, from: [...features, ...top] },
  ...features.map(feature => ({ target: feature, from: [...features.filter(other => other !== feature), ...top] })),
].map(zone => ({ ...zone, message: 'Imports point from features to the platform, never back or across.' }))

/** The same for the server: base, then data, then what handlers are written with, then rooms by subject, then routes. */
const serverEntries = ['app.ts', 'index.ts', 'testing.ts'].map(file => `server/${file}`)
const rooms = readdirSync('server', { withFileTypes: true })
  .filter(entry => entry.isDirectory() && !['base', 'data', 'routes', 'jobs', 'development', 'static'].includes(entry.name))
  .map(({ name }) => `server/${name}`)
const serverLayers = [['server/base'], ['server/data'], ['server/routing.ts', 'server/paging.ts'], rooms, ['server/routes', 'server/jobs', 'server/development'], serverEntries]
const serverZones = serverLayers.slice(0, -1).map((target, index) => ({
  target,
  from: serverLayers.slice(index + 1).flat(),
  message: 'Imports point from routes to rooms, data and base, never back.',
}))

const importOrder = {
  groups: ['builtin', 'external', 'internal', ['parent', 'sibling', 'index']],
  pathGroups: [{ pattern: '@/**', group: 'internal' }],
  'newlines-between': 'never',
  alphabetize: { order: 'asc', caseInsensitive: true },
}

/** The rule "compat" sees neither methods of objects nor most of those of classes. A call with `?.()` is fine. */
const { ofClasses, ofObjects } = newMethods()
const newCalls = [
  ...ofClasses.map(method => method.split('.')).map(([owner, name]) => `[callee.object.name=${owner}][callee.property.name=${name}]`),
  `[callee.property.name=/^(${ofObjects.join('|')})$/]`,
].map(callee => ({ selector: `CallExpression[optional=false]${callee}`, message: 'The oldest browsers that the app runs in lack this method.' }))

export default ts.config(
  { ignores: ['dist/', 'test-results/', 'playwright-report/'] },
  ...ts.configs.recommended,
  ...vue.configs['flat/recommended'],
  stylistic.configs.customize({ semi: false, quotes: 'single', braceStyle: 'stroustrup', arrowParens: false }),
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: ts.parser } },
  },
  {
    rules: {
      'no-undef': 'off',
      eqeqeq: ['error', 'smart'],
      'prefer-const': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', caughtErrors: 'none' }],
      '@stylistic/max-statements-per-line': 'off',
      '@stylistic/quote-props': ['error', 'as-needed'],
      'vue/multi-word-component-names': 'off',
      'vue/component-definition-name-casing': 'off',
      'vue/require-default-prop': 'off',
      'vue/max-attributes-per-line': 'off',
      'vue/prop-name-casing': ['error', 'camelCase', { ignoreProps: givenNames }],
      'vue/attribute-hyphenation': ['error', 'always', { ignore: givenNames }],
      'vue/singleline-html-element-content-newline': 'off',
      'vue/html-self-closing': ['error', { html: { void: 'any' } }],
      'vue/max-len': ['error', { code: 10_000, template: 200, ignoreComments: true }],
      // The one place that draws cleaned HTML switches this off for itself.
      'vue/no-v-html': 'error',
    },
  },
  { files: ['**/*.test.ts'], rules: { 'vue/one-component-per-file': 'off' } },
  { files: ['**/*.{ts,vue}'], plugins: { 'import-x': importX }, rules: { 'import-x/order': ['error', importOrder], 'import-x/no-duplicates': 'error' } },
  // The app uses only what its oldest browsers have: "browserslist" in package.json. The build translates newer syntax, but no regular expressions.
  {
    files: ['src/**/*.{ts,vue}', 'public/*.js'],
    ignores: ['**/*.test.ts'],
    plugins: { compat, 'es-x': es },
    // Otherwise everything within any `if` would count as checked.
    settings: { ignoreConditionalChecks: true },
    rules: {
      'compat/compat': 'error',
      'no-restricted-syntax': ['error', ...newCalls],
      'es-x/no-regexp-lookbehind-assertions': 'error',
      'es-x/no-regexp-v-flag': 'error',
      'es-x/no-regexp-modifiers': 'error',
      'es-x/no-regexp-duplicate-named-capturing-groups': 'error',
      // WebKit may use a module before it has run if one that both need awaits something outside functions.
      'es-x/no-top-level-await': 'error',
    },
  },
  {
    files: ['src/**/*.{ts,vue}'],
    ignores: ['**/*.test.ts'],
    plugins: { 'import-x': importX },
    settings: {
      'import-x/resolver-next': [createTypeScriptImportResolver()],
      'import-x/parsers': { '@typescript-eslint/parser': ['.ts'] },
    },
    rules: { 'import-x/no-restricted-paths': ['error', { zones }] },
  },
  // What app and server both run needs neither a browser nor a running app.
  {
    files: ['src/shared/**/*.ts'],
    ignores: ['**/*.test.ts'],
    rules: {
      'no-restricted-globals': ['error', 'window', 'document', 'navigator', 'localStorage', 'location'],
      'import-x/no-restricted-paths': ['error', { zones: [{ target: 'src/shared', from: '.', except: ['src/shared'], message: 'src/shared imports nothing but itself.' }] }],
      '@typescript-eslint/no-restricted-imports': ['error', {
        patterns: [{ regex: '^[^.]', message: 'src/shared runs in the app and in the server, so it knows neither.' }],
      }],
    },
  },
  {
    files: ['src/**/*.dto.ts'],
    rules: {
      'no-restricted-syntax': ['error', { selector: 'ExportNamedDeclaration > :matches(VariableDeclaration, FunctionDeclaration)', message: 'What travels between app and server is described by types alone.' }],
    },
  },
  // Core, socket and store are one layer and may use each other, file by file.
  {
    files: ['src/{core,qamsocket,store}/**/*.ts'],
    ignores: ['**/*.test.ts'],
    rules: { 'import-x/no-cycle': 'error' },
  },
  {
    files: ['server/**/*.ts'],
    ignores: ['**/*.test.ts'],
    plugins: { 'import-x': importX },
    settings: { 'import-x/resolver-next': [createTypeScriptImportResolver()] },
    rules: { 'import-x/no-restricted-paths': ['error', { zones: serverZones }] },
  },
  {
    files: ['server/**/*.ts'],
    rules: {
      '@typescript-eslint/no-restricted-imports': ['error', {
        patterns: [
          { regex: '^(?:vue$|@/|.*/src/(?!shared/|.*[.]dto$))', message: 'From the app, the server knows src/shared and the types of what travels (*.dto.ts).' },
          { regex: '[.]dto$', allowTypeImports: true, message: 'What travels is a type.' },
        ],
      }],
    },
  },
)
