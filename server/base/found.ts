import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'

/**
 * What the files below a folder export under one name, by their paths without the ending. A new file is found by
 * lying there, so that whoever adds one changes no list.
 */
export async function found<Gift>(folder: URL, name: string): Promise<Map<string, Gift>> {
  const root = fileURLToPath(folder)
  const paths = readdirSync(root, { recursive: true, encoding: 'utf8' }).filter(path => /(?<!\.test)\.ts$/.test(path) && path !== 'index.ts').sort()
  const files = await Promise.all(paths.map(async path => [path.slice(0, -3), await import(pathToFileURL(join(root, path)).href)] as const))
  return new Map(files.flatMap(([path, file]) => name in file ? [[path, file[name] as Gift]] : []))
}
