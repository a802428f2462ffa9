import { defineConfig, presetIcons, presetWind3 } from 'unocss'
import { menuIcons, namedIcons } from './src/theme/icons.ts'
import { namedClasses } from './src/theme/namedClasses.ts'
import { ColorList, Colors, gradients, lightColors } from './src/theme/namedColors.ts'

/** A named background brings a text colour that can be read on it; a "text-…" class still wins. */
function background(name: string) {
  return {
    'background-color': ColorList[name],
    color: lightColors.has(name) ? 'var(--ink)' : '#fff',
  }
}

const names = Colors.join('|')

export default defineConfig({
  // Tables of rows name their icons in plain scripts.
  content: { pipeline: { include: [/\.vue($|\?)/, /\/src\/.*(?<!\.test)\.ts($|\?)/, /\.html($|\?)/] } },
  presets: [
    presetWind3(),
    presetIcons({ extraProperties: { display: 'inline-block', 'vertical-align': '-0.125em', 'flex-shrink': '0' } }),
  ],
  theme: {
    colors: {
      ...ColorList,
      ink: 'var(--ink)',
      muted: 'var(--muted)',
      faint: 'var(--faint)',
      ground: 'var(--ground)',
      hairline: 'var(--hairline)',
      theme: 'var(--theme)',
      danger: 'var(--danger)',
      link: 'var(--link)',
    },
    // The backgrounds' light colours would be unreadable as texts.
    textColor: { gray: ColorList.grey, theme: 'var(--theme-text)' },
    fontSize: {
      xs: ['var(--text-tiny)', '1.4'],
      sm: ['var(--text-small)', '1.45'],
      base: ['var(--text-body)', '1.5'],
      lg: ['var(--text-title)', '1.4'],
      xl: ['var(--text-heading)', '1.35'],
      '2xl': ['var(--text-display)', '1.3'],
    },
  },
  layers: { named: -5 },
  rules: [
    [new RegExp(`^bg-(${names})$`), ([, name]) => background(name ?? ''), { layer: 'named' }],
    ['bg-theme', { 'background-color': 'var(--theme)', color: 'var(--on-theme)' }, { layer: 'named' }],
    [/^bg-gradual-(\w+)$/, ([, name]) => {
      const colors = gradients[name ?? '']
      return colors && { 'background-image': `linear-gradient(45deg, ${colors.join(', ')})`, color: '#fff' }
    }, { layer: 'named' }],
    [new RegExp(`^line-(${names})$`), ([, name]) => {
      const color = ColorList[name ?? '']
      return { color, border: '1px solid currentColor' }
    }, { layer: 'named' }],
    // The page's own ground, for a bar that looks like a part of it and yet covers what runs below.
    ['bg-page', { 'background-color': 'var(--page, #f8f8f8)' }, { layer: 'named' }],
    [/^(nobg|transparent)$/, () => ({ background: 'transparent' }), { layer: 'named' }],
    ['round', { 'border-radius': '999px' }],
    ['pb-safe', { 'padding-bottom': 'var(--safe-bottom)' }],
    // A sheet's own padding, and what the phone's edge takes.
    [/^pb-safe-(\d+)$/, ([, steps]) => ({ 'padding-bottom': `calc(${Number(steps) * 4}px + var(--safe-bottom))` })],
    ['mb-safe', { 'margin-bottom': 'var(--safe-bottom)' }],
    ['padding-sm', { padding: '10px' }],
    ['margin-tb-sm', { margin: '10px 0' }],
    ['margin-right-xs', { 'margin-right': '5px' }],
  ],
  shortcuts: namedIcons,
  // What arrives as data stands in no source file.
  safelist: [
    ...namedClasses,
    ...Object.keys(namedIcons),
    ...menuIcons,
  ],
})
