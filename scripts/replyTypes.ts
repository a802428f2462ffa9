import { readFileSync } from 'node:fs'
import { relative, resolve } from 'node:path'
import ts from 'typescript'
import type { Fields, Kind } from '../src/core/shapes.ts'
import { nameOf, readersOf } from './replyReads.ts'

/** A call in the code that returns data of a declared type. */
export interface Use {
  start: number
  end: number
  /** the promise of a reply, a reply itself, or a call of `shapeOf` */
  kind: 'promise' | 'value' | 'shape'
  shape: Shape
}

interface Findings {
  uses: Use[]
  /** replies that would be read unconverted, each as "file:line: reason" */
  faults: string[]
}

/** The tag of functions that return server data of the type that their caller declares. */
const mark = '@shaped'

/** These read only the `type` and `message` of a reply, so they need no shape. See src/core/replies.ts. */
const judges = ['isServerReply', 'isSuccess', 'report']

/** Reads the app's types with the TypeScript compiler. */
export class ReplyTypes {
  private readonly program: ts.Program
  private readonly checker: ts.TypeChecker
  private readonly givers: Set<string>
  private readonly found = new Map<string, Findings>()
  private readonly files: Map<string, ts.SourceFile | undefined>

  /** `before` is the instance before a change, whose unchanged files are reused. */
  constructor(before?: ReplyTypes, changed: string[] = [], project = '.') {
    this.files = new Map(before?.files)
    changed.forEach(path => this.files.delete(scriptPath(path)))

    const source = resolve(project, 'src')
    const { config } = ts.readConfigFile(resolve(project, 'tsconfig.json'), ts.sys.readFile)
    const { options, fileNames } = ts.parseJsonConfigFileContent(config, ts.sys, resolve(project), undefined, undefined, undefined, [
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

  /** All calls in a file whose result has something to convert, and those whose result can't be converted. */
  in(path: string): Findings {
    const known = this.found.get(path)
    if (known)
      return known
    const file = this.program.getSourceFile(scriptPath(path))
    const findings = file ? this.search(file) : { uses: [], faults: [] }
    this.found.set(path, findings)
    return findings
  }

  private search(file: ts.SourceFile): Findings {
    const uses: Use[] = []
    const faults: string[] = []
    const note = (at: number, fault: string) =>
      faults.push(`${relative('.', withoutScriptEnding(file.fileName))}:${file.getLineAndCharacterOfPosition(at).line + 1}: ${fault}`)
    const visit = (node: ts.Node) => {
      ts.forEachChild(node, visit)
      if (this.losesMark(node))
        note(node.getStart(file), `${node.getText(file)} is handed on as a function that isn't marked ${mark}, so its calls wouldn't be converted.`)
      const given = ts.isCallExpression(node) && this.givenBy(node)
      if (!given)
        return
      const shape = new Shape(this.checker, given.type)
      if (shape.says)
        uses.push({ start: node.getStart(file), end: node.end, kind: given.kind, shape })
      const fault = this.faultOf(node, shape)
      if (fault)
        note(node.getStart(file), fault)
    }
    visit(file)
    for (const { 1: tag, index } of file.text.matchAll(nearMarks)) {
      if (tag !== mark)
        note(index, `${tag} is no mark. Write ${mark}.`)
    }
    return { uses, faults }
  }

  private givenBy(call: ts.CallExpression): { type: ts.Type, kind: Use['kind'] } | undefined {
    const { typeArguments } = call
    const name = nameOf(call.expression)
    if (name === 'shapeOf' && typeArguments?.[0])
      return { type: this.checker.getTypeFromTypeNode(typeArguments[0]), kind: 'shape' }
    // `typeArguments` also covers functions that were imported under another name.
    const signature = this.givers.has(name) || typeArguments ? this.checker.getResolvedSignature(call) : undefined
    return signature && this.resultOf(signature)
  }

  /** What a function returns, if it has the tag. */
  private resultOf(signature: ts.Signature): { type: ts.Type, kind: Use['kind'] } | undefined {
    if (!signature.getJsDocTags().some(tag => `@${tag.name}` === mark))
      return
    const type = signature.getReturnType()
    const awaited = this.checker.getAwaitedType(type) ?? type
    return { type: awaited, kind: awaited === type ? 'value' : 'promise' }
  }

  /** Why the result of a call would be read unconverted; undefined if it wouldn't. */
  private faultOf(call: ts.CallExpression, shape: Shape): string | undefined {
    const open = [...shape.parameters].find(parameter => !this.isShapedByCallers(parameter))
    if (open)
      return `The type of this reply depends on ${open.symbol.name}. Name the type, or return the reply from a function that is marked ${mark}.`
    if (shape.says || shape.parameters.size)
      return

    const readers = readersOf(call, this.checker).filter(reader => !ts.isCallExpression(reader) || !(judges.includes(nameOf(reader.expression)) || this.givenBy(reader)))
    const caster = readers.filter(ts.isCallExpression).find(({ typeArguments }) => typeArguments)
    if (caster)
      return `${nameOf(caster.expression)} gives this reply its type, but isn't marked ${mark}.`
    // Only records and lists are converted.
    const isDeclared = shape.isPlainReply || (call.typeArguments && typeof shape.root !== 'string')
    if (readers.length && !isDeclared)
      return `This reply is read without the type of a record or list. Declare one, hand it to a function that is marked ${mark}, or write <unknown> to read it raw.`
  }

  /** Whether a function with the tag is used as a value of a function type without it. */
  private losesMark(node: ts.Node): boolean {
    const named = ts.isExpressionWithTypeArguments(node) ? node.expression : node
    if (!ts.isExpression(node) || !this.givers.has(nameOf(named)))
      return false
    const isMarked = (signature: ts.Signature) => !!this.resultOf(signature)
    const expected = this.checker.getContextualType(node)?.getNonNullableType().getCallSignatures() ?? []
    return expected.length > 0 && !expected.some(isMarked) && this.checker.getTypeAtLocation(node).getCallSignatures().some(isMarked)
  }

  /** Whether a type parameter is in the result of a function with the tag, where each call of that function converts it. */
  private isShapedByCallers(parameter: ts.Type): boolean {
    const owner = parameter.symbol.declarations?.[0]?.parent
    const signature = owner && ts.isFunctionLike(owner) ? this.checker.getSignatureFromDeclaration(owner) : undefined
    const result = signature && this.resultOf(signature)
    return !!result && new Shape(this.checker, result.type).parameters.has(parameter)
  }
}

/** Finds the names of functions with the tag. */
const marked = new RegExp(`${mark}\\b.*?\\*/\\s*(?:(?:export|declare|async|function|const) )*(\\w+)`, 'gs')

/** Finds tags in comments that look like the mark. */
const nearMarks = /[*/] *(@sh\w*)/gi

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

/** The type parameters that a type is made of, as in `Partial<T>` or `Lists[Name]`, but not those of its fields. */
function parametersOf(type: ts.Type): ts.Type[] {
  if (type.isTypeParameter())
    return [type]
  const { types = [], aliasTypeArguments = [], objectType, indexType, checkType } = type as Partial<ts.UnionType & ts.IndexedAccessType & ts.ConditionalType>
  return [...types, ...aliasTypeArguments, objectType, indexType, checkType].flatMap(part => part ? parametersOf(part) : [])
}

/** A type in the format of src/core/shapes.ts. */
class Shape {
  readonly root: Kind | undefined
  readonly records: Fields[] = []
  /** the files that declare the type */
  readonly sources = new Set<string>()
  /** the type parameters within the type; only their constraints are converted */
  readonly parameters = new Set<ts.Type>()
  readonly isPlainReply: boolean
  private readonly places = new Map<string, number>()
  private readonly numbers = new Map<ts.Type, number>()
  private readonly checker: ts.TypeChecker

  constructor(checker: ts.TypeChecker, type: ts.Type) {
    this.checker = checker
    const parts = this.parts(type)
    this.root = this.kindOf(parts)
    this.isPlainReply = parts.some(part => part.symbol?.name === plainReply)
  }

  get says(): boolean {
    return Array.isArray(this.root) || this.records.some(fields => Object.keys(fields).length)
  }

  /** The members of a union, without null and undefined. */
  private parts(type: ts.Type): ts.Type[] {
    parametersOf(type).forEach(parameter => this.parameters.add(parameter))
    const known = type.flags & ts.TypeFlags.Instantiable ? this.checker.getBaseConstraintOfType(type) : type
    if (known?.isUnion())
      return known.types.flatMap(part => this.parts(part))
    // `string & {}` is a text, not a record.
    const text = known?.isIntersection() && known.types.find(part => part.flags & ts.TypeFlags.String)
    if (text)
      return [text]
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
    // The compiler's order depends on which file it reads first. Unchanged files would get new names, and be loaded again.
    const fieldTypes = [...this.fieldsOf(records)].sort(([one], [other]) => one < other ? -1 : 1)
    for (const [name, types] of fieldTypes) {
      const kind = this.kindOf(types.flatMap(type => this.parts(type)))
      if (kind === undefined)
        continue
      const kinds = types.flatMap(type => type.isUnion() ? type.types : [type])
      const isNullable = kinds.some(({ flags }) => flags & ts.TypeFlags.Null)
      // Servers leave out empty lists and null, so what only some records of a union have is empty then, not missing.
      const isOptional = (types.length < records.length && !Array.isArray(kind) && !isNullable) || kinds.some(({ flags }) => flags & ts.TypeFlags.Undefined)
      fields[name + (isOptional ? '?' : '') + (isNullable ? '~' : '')] = kind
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
      const others = record.getStringIndexType() ?? record.getNumberIndexType()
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
