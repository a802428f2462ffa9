import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import ts from 'typescript'
import type { Fields, Kind } from '../src/core/shapes.ts'

/** A place in the code that waits for data of a declared type. */
export interface Use {
  start: number
  end: number
  /** a reply that is on its way, one that is here, or a question for the shape alone */
  kind: 'promise' | 'value' | 'shape'
  shape: Shape
}

/** Marks a function that gives what the server said, as the type that its caller names. */
const mark = '@shaped'

/** The app's types, as the compiler sees them. */
export class ReplyTypes {
  private readonly program: ts.Program
  private readonly checker: ts.TypeChecker
  private readonly givers: Set<string>
  private readonly found = new Map<string, Use[]>()
  private readonly files: Map<string, ts.SourceFile | undefined>

  /** After a change, `before` spares reading the other files again. */
  constructor(before?: ReplyTypes, changed: string[] = []) {
    this.files = new Map(before?.files)
    changed.forEach(path => this.files.delete(scriptPath(path)))

    const source = resolve('src')
    const { config } = ts.readConfigFile('tsconfig.json', ts.sys.readFile)
    const { options, fileNames } = ts.parseJsonConfigFileContent(config, ts.sys, resolve('.'), undefined, undefined, undefined, [
      { extension: 'vue', isMixedContent: true, scriptKind: ts.ScriptKind.Deferred },
    ])
    const host = ts.createCompilerHost(options)
    const { readFile, fileExists } = host
    // The compiler reads "a.vue" as "a.vue.ts".
    host.fileExists = path => fileExists(withoutScriptEnding(path))
    host.readFile = path => isScreen(path) ? scriptOf(withoutScriptEnding(path)) : readFile(path)
    host.getSourceFile = (path, version) => {
      if (!this.files.has(path)) {
        const text = host.readFile(path)
        this.files.set(path, text === undefined ? undefined : ts.createSourceFile(path, text, version))
      }
      return this.files.get(path)
    }
    this.program = ts.createProgram(fileNames.filter(path => path.startsWith(source)).map(scriptPath), options, host, before?.program)
    this.checker = this.program.getTypeChecker()
    this.givers = new Set(this.program.getSourceFiles().flatMap(file => [...file.text.matchAll(marked)].map(([, name = '']) => name)))
  }

  /** Where a file waits for data whose type says something about it. */
  in(path: string): Use[] {
    const known = this.found.get(path)
    if (known)
      return known
    const file = this.program.getSourceFile(scriptPath(path))
    const uses: Use[] = []
    const visit = (node: ts.Node) => {
      ts.forEachChild(node, visit)
      const given = ts.isCallExpression(node) && this.givenBy(node)
      const shape = given && new Shape(this.checker, given.type)
      if (shape && shape.says)
        uses.push({ start: node.getStart(file), end: node.end, kind: given.kind, shape })
    }
    if (file)
      visit(file)
    this.found.set(path, uses)
    return uses
  }

  private givenBy(call: ts.CallExpression): { type: ts.Type, kind: Use['kind'] } | undefined {
    const { expression, typeArguments } = call
    const name = ts.isPropertyAccessExpression(expression) ? expression.name : expression
    if (!ts.isIdentifier(name))
      return
    if (name.text === 'shapeOf' && typeArguments?.[0])
      return { type: this.checker.getTypeFromTypeNode(typeArguments[0]), kind: 'shape' }
    // Imports give some of them another name.
    const signature = this.givers.has(name.text) || typeArguments ? this.checker.getResolvedSignature(call) : undefined
    if (!signature?.getJsDocTags().some(tag => `@${tag.name}` === mark))
      return
    const type = signature.getReturnType()
    const awaited = this.checker.getAwaitedType(type) ?? type
    return { type: awaited, kind: awaited === type ? 'value' : 'promise' }
  }
}

/** Its name comes after the comment. */
const marked = new RegExp(`${mark}\\b.*?\\*/\\s*(?:export )?(?:async )?(?:function|const) (\\w+)`, 'gs')

const isScreen = (path: string) => path.endsWith('.vue.ts')
const scriptPath = (path: string) => path.endsWith('.vue') ? `${path}.ts` : path
const withoutScriptEnding = (path: string) => isScreen(path) ? path.slice(0, -3) : path

/** Whatever isn't script becomes blank, so that all stands where it stood. */
function scriptOf(path: string): string {
  const text = readFileSync(path, 'utf8')
  let script = ''
  for (const { 1: tag = '', 2: code = '', index } of text.matchAll(/(<script[^>]*>)(.*?)<\/script>/gs))
    script += text.slice(script.length, index + tag.length).replace(/[^\n]/g, ' ') + code
  return script
}

const nothing = ts.TypeFlags.Undefined | ts.TypeFlags.Null | ts.TypeFlags.Void | ts.TypeFlags.Never

/** The type of a reply that speaks to the member; src/core/replies.ts reads it as it comes. */
const plainReply = 'ServerReply'

/** A type as src/core/shapes.ts reads it. */
class Shape {
  readonly root: Kind | undefined
  readonly records: Fields[] = []
  /** the files that say so */
  readonly sources = new Set<string>()
  private readonly places = new Map<string, number>()
  private readonly numbers = new Map<ts.Type, number>()
  private readonly checker: ts.TypeChecker

  constructor(checker: ts.TypeChecker, type: ts.Type) {
    this.checker = checker
    this.root = this.kindOf(this.parts(type))
  }

  get says(): boolean {
    return this.records.some(fields => Object.keys(fields).length)
  }

  /** What a value may be, besides nothing. */
  private parts(type: ts.Type): ts.Type[] {
    const known = type.flags & ts.TypeFlags.Instantiable ? this.checker.getBaseConstraintOfType(type) : type
    if (known?.isUnion())
      return known.types.flatMap(part => this.parts(part))
    return known && !(known.flags & nothing) ? [known] : []
  }

  /** Undefined where the types leave open what comes. */
  private kindOf(parts: ts.Type[]): Kind | undefined {
    const has = (flags: ts.TypeFlags) => parts.some(part => part.flags & flags)
    const structures = parts.filter(part => part.flags & (ts.TypeFlags.Object | ts.TypeFlags.Intersection))
    const isOpen = structures.length < parts.length
    if (!structures.length) {
      const isNumber = has(ts.TypeFlags.NumberLike)
      // Beside a number, "temp…" or "all" leave it a number.
      const isText = has(ts.TypeFlags.String) || (has(ts.TypeFlags.StringLike) && !isNumber)
      if (has(ts.TypeFlags.Any | ts.TypeFlags.Unknown) || (isText && (isNumber || has(ts.TypeFlags.BooleanLike))))
        return
      return isText ? 'text' : isNumber ? 'number' : has(ts.TypeFlags.BooleanLike) ? 'switch' : undefined
    }

    const lists = structures.filter(part => this.checker.isArrayType(part) || this.checker.isTupleType(part))
    const records = structures.filter(part => !lists.includes(part) && this.isRecord(part))
    // The places of a tuple differ.
    const items = lists.flatMap(list => this.checker.isArrayType(list) ? this.parts(this.checker.getTypeArguments(list as ts.TypeReference)[0]!) : [])
    const list: Kind | undefined = lists.length ? [this.kindOf(items) ?? null] : undefined
    const record = records.length ? this.placeOf(records) : undefined
    return isOpen || (list && record !== undefined) ? { list, record } : list ?? record
  }

  /** Plain data, not a class of the language or a library. */
  private isRecord(type: ts.Type): boolean {
    const isForeign = type.isClassOrInterface() && type.symbol.declarations?.some(declaration => declaration.getSourceFile().fileName.includes('/node_modules/'))
    return !isForeign && type.symbol?.name !== plainReply && !type.getCallSignatures().length
  }

  private placeOf(records: ts.Type[]): number {
    const key = records.map(record => this.numberOf(record)).sort().join()
    const known = this.places.get(key)
    if (known !== undefined)
      return known

    // Records may hold others of their own kind: the place is taken before they are read.
    const fields: Fields = {}
    const place = this.records.push(fields) - 1
    this.places.set(key, place)
    for (const [name, types] of this.fieldsOf(records)) {
      const kind = this.kindOf(types.flatMap(type => this.parts(type)))
      if (kind === undefined)
        continue
      const kinds = types.flatMap(type => type.isUnion() ? type.types : [type])
      const isNullable = kinds.some(({ flags }) => flags & ts.TypeFlags.Null)
      const isOptional = types.length < records.length || kinds.some(({ flags }) => flags & ts.TypeFlags.Undefined)
      fields[name + (isNullable ? '~' : isOptional ? '?' : '')] = kind
    }
    return place
  }

  private fieldsOf(records: ts.Type[]): Map<string, ts.Type[]> {
    const fields = new Map<string, ts.Type[]>()
    for (const record of records) {
      for (const property of record.getProperties()) {
        const [declaration] = property.declarations ?? []
        if (declaration)
          this.sources.add(withoutScriptEnding(declaration.getSourceFile().fileName))
        if (declaration && ts.isInterfaceDeclaration(declaration.parent) && declaration.parent.name.text === plainReply)
          continue
        fields.set(property.name, [...fields.get(property.name) ?? [], this.checker.getTypeOfSymbol(property)])
      }
      const others = record.getStringIndexType()
      if (others)
        fields.set('*', [others])
    }
    return fields
  }

  private numberOf(type: ts.Type): number {
    const number = this.numbers.get(type) ?? this.numbers.size
    this.numbers.set(type, number)
    return number
  }
}
