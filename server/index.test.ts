import { spawn } from 'node:child_process'
import { mkdtempSync, openSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it, vi } from 'vitest'

it('keeps answering when the log can\'t be written on a full disk', async () => {
  const PORT = String(20_000 + process.pid % 10_000)
  const full = openSync('/dev/full', 'w')
  const server = spawn(process.execPath, ['--import', 'tsx', 'server/index.ts'], {
    env: { ...process.env, PORT, ORVANE_DATA: mkdtempSync(join(tmpdir(), 'orvane-')) },
    stdio: ['ignore', full, full],
  })
  try {
    const ask = async () => (await fetch(`http://localhost:${PORT}/api/m/velmora?i=1&r=no.route`, { signal: AbortSignal.timeout(2000) })).status
    // The server starts slowly on a busy machine.
    await vi.waitFor(ask, { timeout: 60_000, interval: 200 })
    expect(await ask()).toBe(200)
  }
  finally {
    server.kill('SIGKILL')
  }
}, 70_000)
