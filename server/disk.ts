import type { Data, Records } from './data'
import { chmodSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { sampleRecords } from './data'

/** The build of a value without its contents. */
function shapeOf(value: unknown): unknown {
  if (Array.isArray(value))
    return value.length ? [shapeOf(value[0])] : []
  if (value && typeof value === 'object')
    return Object.fromEntries(Object.entries(value).map(([key, field]) => [key, shapeOf(field)]))
  return typeof value
}

function readText(file: string): string | undefined {
  try {
    return readFileSync(file, 'utf8')
  }
  catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT')
      return undefined
    throw error
  }
}

/** What the last run left, or the sample data: also when the data is built differently by now. */
export function loadRecords(file: string): Records {
  const sample = sampleRecords()
  const text = readText(file)
  if (!text)
    return sample
  const saved = JSON.parse(text) as { shape: string, records: Records }
  if (saved.shape === JSON.stringify(shapeOf(sample)))
    return saved.records
  renameSync(file, `${file}.old`)
  console.warn(`The sample data is built differently now and starts afresh; the old data is in ${file}.old`)
  return sample
}

/** Writes the data soon after it was touched, and only when it changed. */
export function keepOnDisk(data: Data, file: string) {
  const shape = JSON.stringify(shapeOf(sampleRecords()))
  let written = ''
  let timer: NodeJS.Timeout | undefined

  function flush() {
    clearTimeout(timer)
    timer = undefined
    const text = JSON.stringify({ shape, records: data })
    if (text === written)
      return
    mkdirSync(dirname(file), { recursive: true, mode: 0o700 })
    const next = `${file}.next`
    writeFileSync(next, text, { mode: 0o600 })
    chmodSync(next, 0o600)
    renameSync(next, file)
    written = text
  }

  function touch() {
    timer ??= setTimeout(flush, 100)
  }

  return { flush, touch }
}
