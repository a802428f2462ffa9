import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import ts from 'typescript'
import type { Fields, Kind } from '../src/core/shapes.ts'

/** A call in the code that returns data of a declared type. */
export interface Use {
  start: number
  end: number
  /** the promise of a reply, a reply itself, or a call of `shapeOf` */
  kind: 'promise' | 'value' | 'shape'
  shape: Shape
}

/** The tag of functions that return server data of the type that their caller declares. */
const mark = '@shaped'

/** Reads the app's types with the TypeScript compiler. */
export class ReplyTypes {
  private readonly program: ts.Program
  private readonly checker: ts.TypeChecker
  private readonly givers: Set<string>
  private readonly found = new Map<string, Use[]>()
  private readonly files: Map<string, ts.SourceFile | undefined>

  /** `before` is the instance before a change, whose unchanged files are reused. */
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

  /** All calls in a file whose result type has fields to convert. */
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
    // `typeArguments` also covers functions that were imported under another name.
    const signature = this.givers.has(name.text) || typeArguments ? this.checker.getResolvedSignature(call) : undefined
    if (!signature?.getJsDocTags().some(tag => `@${tag.name}` === mark))
      return
    const type = signature.getReturnType()
    const awaited = this.checker.getAwaitedType(type) ?? type
    return { type: awaited, kind: awaited === type ? 'value' : 'promise' }
  }
}

/** Finds the names of functions with the tag. */
const marked = new RegExp(`${mark}\\b.*?\\*/\\s*(?:export )?(?:async )?(?:function|const) (\\w+)`, 'gs')

const isScreen = (path: string) => path.endsWith('.vue.ts')
const scriptPath = (path: string) => path.endsWith('.vue') ? `${path}.ts` : path
const withoutScriptEnding = (path: string) => isScreen(path) ? path.slice(0, -3) : path

/** The script of a Vue file. Everything else is replaced by blanks, so that positions stay the same. */
function scriptOf(path: string): string {
  const text = readFileSync(path, 'utf8')
  let script = ''
  for (const { 1: tag = '', 2: code = '', index } of text.matchAll(/(<script[^>]*>)(.*?)<\/script>/gs))
    script += text.slice(script.length, index + tag.length).replace(/[^\n]/g, ' ') + code
  return script
}

const nothing = ts.TypeFlags.Undefined | ts.TypeFlags.Null | ts.TypeFlags.Void | ts.TypeFlags.Never

/** Replies with a message keep their fields unchanged, see src/core/replies.ts. */
const plainReply = 'ServerReply'

/** A type in the format of src/core/shapes.ts. */
class Shape {
  readonly root: Kind | undefined
  readonly records: Fields[] = []
  /** the files that declare the type */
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

  /** The members of a union, without null and undefined. */
  private parts(type: ts.Type): ts.Type[] {
    const known = type.flags & ts.TypeFlags.Instantiable ? this.checker.getBaseConstraintOfType(type) : type
    if (known?.isUnion())
      return known.types.flatMap(part => this.parts(part))
    return known && !(known.flags & nothing) ? [known] : []
  }

  /** The kind of a value; undefined if its type doesn't determine one. */
  private kindOf(parts: ts.Type[]): Kind | undefined {
    const has = (flags: ts.TypeFlags) => parts.some(part => part.flags & flags)
    const structures = parts.filter(part => part.flags & (ts.TypeFlags.Object | ts.TypeFlags.Intersection))
    const isOpen = structures.length < parts.length
    if (!structures.length) {
      const isNumber = has(ts.TypeFlags.NumberLike)
      // In a union with a number, literals such as "all" don't make the value a text.
      const isText = has(ts.TypeFlags.String) || (has(ts.TypeFlags.StringLike) && !isNumber)
      if (has(ts.TypeFlags.Any | ts.TypeFlags.Unknown) || (isText && (isNumber || has(ts.TypeFlags.BooleanLike))))
        return
      return isText ? 'text' : isNumber ? 'number' : has(ts.TypeFlags.BooleanLike) ? 'switch' : undefined
    }

    const lists = structures.filter(part => this.checker.isArrayType(part) || this.checker.isTupleType(part))
    const records = structures.filter(part => !lists.includes(part) && this.isRecord(part))
    // The elements of a tuple have different types, so they aren't converted.
    const items = lists.flatMap(list => this.checker.isArrayType(list) ? this.parts(this.checker.getTypeArguments(list as ts.TypeReference)[0]!) : [])
    const list: Kind | undefined = lists.length ? [this.kindOf(items) ?? null] : undefined
    const record = records.length ? this.placeOf(records) : undefined
    return isOpen || (list && record !== undefined) ? { list, record } : list ?? record
  }

  /** Whether a type is plain data and not a class of the language or a library. */
  private isRecord(type: ts.Type): boolean {
    const isForeign = type.isClassOrInterface() && type.symbol.declarations?.some(declaration => declaration.getSourceFile().fileName.includes('/node_modules/'))
    return !isForeign && type.symbol?.name !== plainReply && !type.getCallSignatures().length
  }

  private placeOf(records: ts.Type[]): number {
    const key = records.map(record => this.numberOf(record)).sort().join()
    const known = this.places.get(key)
    if (known !== undefined)
      return known

    // Records may be recursive, so the index is reserved before the fields are read.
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
