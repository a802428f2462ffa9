import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** Everything that a test run leaves behind goes with its own temporary folder. */
export default function scratchFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-tests-'))
  process.env.TMPDIR = folder
  return () => rmSync(folder, { recursive: true, force: true, maxRetries: 3 })
}
