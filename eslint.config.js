import stylistic from '@stylistic/eslint-plugin'
import vue from 'eslint-plugin-vue'
import ts from 'typescript-eslint'

const features = ['@/pages/*', '@/page-*', '@/data-center/*']

/** Imports point one way: platform, then core, socket and store, then shared pieces, then features. */
function layer(files, ...forbidden) {
  return {
    files: files.map(folder => `src/${folder}/**/*.{ts,vue}`),
    ignores: ['**/*.test.ts'],
    rules: {
      'no-restricted-imports': ['error', {
        patterns: [{ group: [...features, '@/App.vue', ...forbidden], message: 'Imports point from features to the platform, never back.' }],
      }],
    },
  }
}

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
      // Given names, which the pages write as they are.
      'vue/prop-name-casing': ['error', 'camelCase', { ignoreProps: ['ShowPicker', 'Showconfirm', 'Barborder'] }],
      'vue/attribute-hyphenation': ['error', 'always', { ignore: ['ShowPicker', 'Showconfirm', 'Barborder'] }],
      'vue/singleline-html-element-content-newline': 'off',
      'vue/html-self-closing': ['error', { html: { void: 'any' } }],
      // The one place that draws cleaned HTML switches this off for itself.
      'vue/no-v-html': 'error',
    },
  },
  { files: ['**/*.test.ts'], rules: { 'vue/one-component-per-file': 'off' } },
  layer(['platform'], '@/core', '@/core/*', '@/store', '@/store/*', '@/qamsocket', '@/qamsocket/*', '@/components/*', '@/utils/*'),
  layer(['core', 'qamsocket', 'store'], '@/components/*'),
  layer(['components', 'utils']),
  { files: ['server/**/*.ts'], rules: { 'no-restricted-imports': ['error', { patterns: ['vue', '@/platform/*'] }] } },
)
