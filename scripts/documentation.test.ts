/*
 * Holds the Markdown documents to the repository: the paths they name must exist, and the
 * components' README must mention the shared ones. Both tests draw on one list from git, read
 * while the module loads because `it.each` needs its cases by then.
 */
import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'

/**
 * Untracked files count too, but not ignored ones.
 */
const files = execFileSync('git', ['ls-files', '--cached', '--others', '--exclude-standard'], { encoding: 'utf8' }).trim().split('\n')

/** All files and folders by every trailing part of their path, as documents name them: "src/core/requests.ts", "core/requests", "requests.ts". */
const known = new Set(files.flatMap((file) => {
  const names = file.split('/')
  // For "src/core/requests.ts": the file, "src/core/requests", "src" and "src/core". The next line
  // adds their trailing parts, such as "core".
  const paths = [file, file.replace(/\.\w+$/, ''), ...names.slice(1).map((_, index) => names.slice(0, index + 1).join('/'))]
  return paths.flatMap(path => path.split('/').map((_, start, parts) => parts.slice(start).join('/')))
}))

const folders = 'src|server|scripts|e2e|docs|core|platform|shared|store|components|composables|utils|theme'
const path = new RegExp(String.raw`(?<![\w/.@*…-])(?:(?:${folders})/[\w./-]+\w|[\w./-]*\w\.(?:ts|vue|md|png))(?![\w/])`, 'g')

it.each(files.filter(file => file.endsWith('.md')))('%s names only files that exist', (document) => {
  // Only code spans, link targets and `src` attributes are searched, not prose.
  const code = readFileSync(document, 'utf8').match(/`[^`\n]+`|\]\([^)]+\)|src="[^"]+"/g) ?? []
  const named = code.flatMap(piece => piece.match(path) ?? [])
  expect(named.filter(name => !known.has(name))).toEqual([])
})

it('every shared component is documented', () => {
  const documented = readFileSync('src/components/README.md', 'utf8')
  const components = files.flatMap(file => /^src\/components\/\w+\/([\w-]+)\.vue$/.exec(file)?.[1] ?? [])
  expect(components.filter(name => !new RegExp(`\\b${name}\\b`).test(documented))).toEqual([])
})
