import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type { BrowserName, CompatData, Identifier } from '@mdn/browser-compat-data/types'
import { parseSync, type Plugin, Visitor } from 'vite'

/** What the build and the compatibility tables call the browsers of "browserslist". Android's web view has Chrome's versions, but not all its features. */
const names: Record<string, { target: string, tables: BrowserName[] }> = {
  ios_saf: { target: 'ios', tables: ['safari_ios'] },
  chrome: { target: 'chrome', tables: ['chrome_android', 'webview_android'] },
}

const { browserslist } = JSON.parse(readFileSync(new URL('../package.json', import.meta.url), 'utf8')) as { browserslist: string[] }

/** The oldest browsers that the app runs in. */
const floor = browserslist.map((entry) => {
  const [name = '', version = ''] = entry.split(' ')
  const known = names[name]
  if (!known)
    throw new Error(`scripts/browserFloor.ts doesn't know the browser "${name}"`)
  return { ...known, version }
})

export const buildTarget = floor.map(({ target, version }) => target + version)

/** Which browser has what since when. The tables are large, so they are read on first use. */
export const compatData = () => createRequire(import.meta.url)('@mdn/browser-compat-data') as CompatData

/** Whether one of the oldest browsers lacks a feature, or has it only under another name. */
export function isAboveFloor(feature: Identifier | undefined): boolean {
  const support = feature?.__compat?.support
  return !!support && floor.some(({ tables, version }) => tables.some(table => ![support[table] ?? []].flat().some(
    ({ version_added: since, prefix, alternative_name: otherName, flags }) =>
      !prefix && !otherName && !flags && Number.parseFloat(String(since).replace('≤', '')) <= Number(version),
  )))
}

interface Member {
  /** a global such as "AbortSignal" */
  owner: string
  name: string
  /** known to belong to the class itself; the tables tell that only for the browser's interfaces */
  isStatic: boolean
  isNew: boolean
}

/** The globals of language and browser that are above the floor, and the members of all others. */
export function interfaces(): { newGlobals: string[], members: Member[] } {
  const { api, javascript } = compatData()
  const globals = Object.entries({ ...api, ...javascript.builtins }) as [string, Identifier][]
  return {
    newGlobals: globals.filter(([, feature]) => isAboveFloor(feature)).map(([name]) => name),
    members: globals.filter(([, feature]) => !isAboveFloor(feature)).flatMap(([owner, feature]) => Object.keys(feature).flatMap((key) => {
      // Other keys stand for events, options and the like.
      const [, name, isStatic] = /^([a-z][a-zA-Z\d]*)(_static)?$/.exec(key) ?? []
      return name ? [{ owner, name, isStatic: !!isStatic, isNew: isAboveFloor(feature[key]) }] : []
    })),
  }
}

/** Methods that the oldest browsers lack, as the linter can recognise them without types: "AbortSignal.timeout", and "roundRect" since nothing older is called so. */
export function newMethods(): { ofClasses: string[], ofObjects: string[] } {
  const { members } = interfaces()
  const oldNames = new Set(members.filter(({ isNew }) => !isNew).map(({ name }) => name))
  const added = members.filter(({ isNew }) => isNew)
  return {
    ofClasses: added.filter(({ isStatic }) => isStatic).map(({ owner, name }) => `${owner}.${name}`),
    // Single words such as "share" are also names of the app's own methods.
    ofObjects: [...new Set(added.filter(({ name, isStatic }) => !isStatic && /[A-Z]/.test(name) && !oldNames.has(name)).map(({ name }) => name))],
  }
}

/** Fails the build for a lookbehind in a library, where the linter doesn't look. iOS 15 would fail to load the whole file. */
export function noLookbehind(): Plugin {
  return {
    name: 'no-lookbehind',
    apply: 'build',
    generateBundle(_, bundle) {
      for (const file of Object.values(bundle)) {
        const [found] = (file.type === 'chunk' && /\(\?<[=!].{0,40}/.exec(file.code)) || []
        if (found)
          this.error(`${file.fileName} has a regular expression that the oldest browsers can't read: ${found}`)
      }
    },
  }
}

function hasTopLevelAwait(code: string): boolean {
  let depth = 0
  let isFound = false
  const enter = () => { depth++ }
  const leave = () => { depth-- }
  new Visitor({
    FunctionDeclaration: enter,
    'FunctionDeclaration:exit': leave,
    FunctionExpression: enter,
    'FunctionExpression:exit': leave,
    ArrowFunctionExpression: enter,
    'ArrowFunctionExpression:exit': leave,
    AwaitExpression: () => { isFound ||= !depth },
    ForOfStatement: (loop) => { isFound ||= loop.await && !depth },
  }).visit(parseSync('chunk.js', code).program)
  return isFound
}

/**
 * Fails the build for an `await` outside functions, which a library may bring. WebKit doesn't make every module wait for
 * it: those imported at the same time run too early, without functions that they need.
 */
export function noTopLevelAwait(): Plugin {
  return {
    name: 'no-top-level-await',
    apply: 'build',
    generateBundle(_, bundle) {
      for (const file of Object.values(bundle)) {
        if (file.type === 'chunk' && /\bawait\b/.test(file.code) && hasTopLevelAwait(file.code))
          this.error(`${file.fileName} has an await outside functions, after which WebKit may use other files before they have run.`)
      }
    },
  }
}
