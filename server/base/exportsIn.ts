import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'

/**
 * What all modules below a folder export under the given name, keyed by their paths without the ending. Routes, tables
 * and jobs register this way: a new file in the folder is enough, there is no list to extend.
 */
export async function exportsIn<Export>(folder: URL, name: string): Promise<Map<string, Export>> {
  const root = fileURLToPath(folder)
  const paths = readdirSync(root, { recursive: true, encoding: 'utf8' }).filter(path => /(?<!\.test)\.ts$/.test(path) && path !== 'index.ts').sort()
  const files = await Promise.all(paths.map(async path => [path.slice(0, -3), await import(pathToFileURL(join(root, path)).href)] as const))
  return new Map(files.flatMap(([path, file]) => name in file ? [[path, file[name] as Export]] : []))
}
