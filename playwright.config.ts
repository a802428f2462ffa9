import { execFileSync } from 'node:child_process'
import { defineConfig } from '@playwright/test'

/** The machine's own browser: CHROMIUM, or the one on the path. */
function chromium(): string {
  if (process.env.CHROMIUM)
    return process.env.CHROMIUM
  // The first is Chromium without its windows, which take as much of the processor as the app.
  const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
  return execFileSync('sh', ['-c', names.map(name => `command -v ${name}`).join(' || ')], { encoding: 'utf8' }).trim()
}

export default defineConfig<{ dialect?: string }>({
  testDir: 'e2e',
  globalSetup: './scripts/scratchFolder.ts',
  fullyParallel: true,
  workers: process.env.CI ? 4 : undefined,
  // Eight journeys at once on a machine that has other work, too.
  timeout: 180_000,
  // The second try records a trace of what went wrong. A journey that needs it still fails the run.
  retries: 1,
  failOnFlakyTests: true,
  expect: { timeout: 30_000 },
  reporter: 'list',
  // All journeys run twice, also against a server that writes as other installations do.
  projects: process.env.DIALECT ? undefined : [{ name: 'own server' }, { name: 'other servers', use: { dialect: 'full' } }],
  use: {
    browserName: 'chromium',
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    screenshot: 'only-on-failure',
    trace: 'on-first-retry',
    actionTimeout: 30_000,
    launchOptions: {
      executablePath: chromium(),
      args: ['--disable-quic', '--disable-background-networking', '--disable-component-update', '--disable-sync', '--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
    },
  },
})
