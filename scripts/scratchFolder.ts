import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** Creates a temporary folder for each test run and removes it with all files at the end. */
export default function scratchFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-tests-'))
  process.env.TMPDIR = folder
  return () => rmSync(folder, { recursive: true, force: true, maxRetries: 3 })
}
