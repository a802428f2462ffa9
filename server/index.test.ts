/*
 * Starts the real server as a child process for each case and checks it from outside, over HTTP or
 * by its exit code. `launch` fills the shared `server` and `exited`, `started` polls until a route
 * answers, and `afterEach` kills the process so that the next case can take the same port.
 */
import { type ChildProcess, spawn, type StdioOptions } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, openSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'

vi.setConfig({ testTimeout: 70_000 })

/**
 * Between 20000 and 29999, so that test processes running side by side rarely collide: process
 * 41234 gets 21234.
 */
const PORT = String(20_000 + process.pid % 10_000)
let server: ChildProcess
let exited: Promise<unknown[]>

function launch(env: NodeJS.ProcessEnv = {}, flags: string[] = [], stdio: StdioOptions = 'ignore') {
  // `env` replaces the inherited environment, so a HOST or NODE_ENV of the outer shell can't
  // change the outcome.
  server = spawn(process.execPath, ['--import', 'tsx', 'server/index.ts', ...flags], {
    env: { PORT, ORVANE_DATA: mkdtempSync(join(tmpdir(), 'orvane-')), ...env },
    stdio,
  })
  // Listens right after the spawn, since an exit that came before the listener would leave
  // `afterEach` waiting forever.
  exited = once(server, 'exit')
}

afterEach(async () => {
  server.kill('SIGKILL')
  await exited
})

const get = (path: string, host = '127.0.0.1') => fetch(`http://${host}:${PORT}${path}`, { signal: AbortSignal.timeout(10_000) })
const statusOf = async (path: string, host?: string) => (await get(path, host)).status
/** The server starts slowly on a busy machine. */
const started = () => vi.waitFor(() => get('/api/m/velmora?i=1&r=no.route'), { timeout: 60_000, interval: 200 })

function temporaryFolder(prefix: string) {
  const folder = mkdtempSync(prefix)
  // Runs after `afterEach`, so the server has gone when its folder is deleted.
  onTestFinished(() => rmSync(folder, { recursive: true }))
  return folder
}

it('keeps answering when the log can\'t be written on a full disk', async () => {
  // Every write to this device fails as if the disk were full.
  const full = openSync('/dev/full', 'w')
  launch({}, [], ['ignore', full, full])
  await started()
  expect(await statusOf('/api/m/velmora?i=1&r=no.route')).toBe(200)
})

it.each([
  ['by default: on localhost, with simulations but without tools', {}, 404, 'refused'],
  ['when asked: on every address, with tools', { HOST: '0.0.0.0', ORVANE_TOOLS: '1' }, 200, 200],
])('runs %s', async (_, env, tool, elsewhere) => {
  launch(env)
  await started()
  expect(await statusOf('/development/payments')).toBe(200)
  expect(await statusOf('/development/codes')).toBe(tool)
  expect(await statusOf('/addons/velmora/static/logo.svg', '127.0.0.2').catch(() => 'refused')).toBe(elsewhere)
})

it('serves the app\'s sources with hot reload, but not the data beside them', async () => {
  const folder = temporaryFolder('.data-')
  launch({ ORVANE_DATA: folder }, ['--dev'])
  await started()
  expect(await statusOf('/src/static/logo.svg')).toBe(200)
  const database = `${folder}/orvane.db`
  // Compares contents, not statuses, because Vite may answer an unknown path with the app's page
  // and 200. An SQLite file begins with the text searched for.
  for (const path of [`/${database}`, `/${database}?import&raw`, `/@fs${resolve(database)}`])
    expect((await (await get(path)).text()).includes('SQLite format'), path).toBe(false)
})

it('refuses to start with the data in a folder that it serves', async () => {
  launch({ ORVANE_DATA: temporaryFolder('server/static/.data-') })
  // Exit code 1 without a signal: the server ended by itself.
  expect(await exited).toEqual([1, null])
})
