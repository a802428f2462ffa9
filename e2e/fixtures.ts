import '../server/base/timeZone'
import { createServer, type Server } from 'node:http'
import type { AddressInfo, Socket } from 'node:net'
import { getRequestListener } from '@hono/node-server'
import { test as base, expect, type BrowserContext, type Page } from '@playwright/test'
import { createApp, type OrvaneServer } from '../server/app'
import { Faults } from '../server/base/faults'
import { openConversation } from '../server/chat/conversations'
import { sendMessage } from '../server/chat/messages'
import { findMember } from '../server/data/members'
import { SignInTokens } from '../server/signIn/signInTokens'
import { Dialect } from '../server/site/dialect'
import { Line } from './line'

/** A server with fresh sample data for one test. With a dialect it formats replies as other installations do, see server/site/dialect.ts. */
export class Site {
  readonly app: OrvaneServer
  url = ''
  private http?: Server
  private port = 0
  private readonly sockets = new Set<Socket>()

  constructor(dialect?: string) {
    this.app = createApp({ dist: 'dist', development: true, tools: true })
    this.app.use(Dialect).choose(dialect)
  }

  get data() {
    return this.app.data
  }

  /** Starts the server, after a stop on the same port. */
  async start(): Promise<void> {
    const http = createServer(getRequestListener(this.app.fetch))
    this.app.attach(http)
    http.on('connection', (socket) => {
      this.sockets.add(socket)
      socket.on('close', () => this.sockets.delete(socket))
    })
    await new Promise<void>(resolve => http.listen(this.port, '127.0.0.1', resolve))
    this.http = http
    this.port = (http.address() as AddressInfo).port
    this.url = `http://127.0.0.1:${this.port}`
  }

  /** Stops the server and closes its connections, as a crash would. */
  async stop(): Promise<void> {
    const { http } = this
    this.http = undefined
    if (!http)
      return
    const closed = new Promise(resolve => http.close(resolve))
    this.sockets.forEach(socket => socket.destroy())
    await closed
  }
}

/** Sends a message as a member who uses another phone. */
export function write(site: Site, uid: number, to: number, message: string) {
  const member = findMember(site.data, uid)
  if (!member)
    throw new Error(`There is no member ${uid}`)
  sendMessage(site.data, openConversation(site.data, member, 'normal', to), { highmode: 0, message })
}

/** Makes a route fail or delays its replies. Call it without a fault to restore the route. */
export function setFault(site: Site, route: string, fault?: Parameters<Faults['set']>[1]) {
  site.app.use(Faults).set(route, fault)
}

/** The last toast. Its element still has the text after it has faded out, so a slow machine can't miss it. */
export const toast = (page: Page) => page.locator('.toast')

/** The errors that the phones of a journey log or throw. Vue only logs a component that throws, and leaves its place blank. */
class ConsoleErrors {
  private readonly logged: string[] = []
  /** A journey that cuts the connection may do so while a part of the app is still loading. */
  private readonly allowed = ['Unable to preload CSS', 'Failed to fetch dynamically imported module']

  watch(context: BrowserContext) {
    context.on('weberror', event => this.logged.push(event.error().stack ?? event.error().message))
    context.on('console', (message) => {
      // The browser's own notes on failed connections have no arguments.
      if (message.type() === 'error' && message.args().length)
        this.logged.push(`${message.text()} (${message.page()?.url()})`)
    })
  }

  /** Allows errors that contain the text, for a journey that causes them on purpose. */
  allow(text: string) {
    this.allowed.push(text)
  }

  get unexpected() {
    return this.logged.filter(error => !this.allowed.some(text => error.includes(text)))
  }
}

interface Fixtures {
  dialect: string | undefined
  /** A journey fails on every error in the console that it hasn't allowed. */
  consoleErrors: ConsoleErrors
  site: Site
  /** A way to the site on which connections can die. Phones take it if their path begins with its `url`. */
  line: Line
  /** Opens another phone, which has its own browser context. */
  phone: (path?: string) => Promise<Page>
  /** Opens a phone on which the sample member is signed in; it shows the home page. `origin`: of a `line` */
  member: (uid: number, origin?: string) => Promise<Page>
}

export const test = base.extend<Fixtures>({
  dialect: [process.env.DIALECT, { option: true }],

  site: async ({ dialect }, use) => {
    const site = new Site(dialect)
    await site.start()
    await use(site)
    await site.stop()
  },

  line: async ({ site }, use) => {
    const line = new Line(site.url)
    await line.open()
    await use(line)
    line.close()
  },

  baseURL: async ({ site }, use) => use(site.url),

  consoleErrors: async ({}, use) => {
    const errors = new ConsoleErrors()
    await use(errors)
    expect(errors.unexpected, 'errors in the console').toEqual([])
  },

  context: async ({ context, consoleErrors }, use) => {
    consoleErrors.watch(context)
    await use(context)
  },

  phone: async ({ browser, site, consoleErrors, contextOptions, viewport, isMobile, hasTouch, locale }, use) => {
    const contexts: { close: () => Promise<void> }[] = []
    await use(async (path = '/') => {
      const context = await browser.newContext({ ...contextOptions, viewport, isMobile, hasTouch, locale, baseURL: site.url })
      contexts.push(context)
      consoleErrors.watch(context)
      const page = await context.newPage()
      await page.goto(path)
      // The app handles changes of its address only after it has started.
      await page.locator('.page-top').waitFor()
      return page
    })
    await Promise.all(contexts.map(context => context.close()))
  },

  member: async ({ phone, site, contextOptions }, use) => use(async (uid, origin = '') => {
    const page = await phone(`${origin}/?state=${site.app.use(SignInTokens).issue(uid)}`)
    await page.locator('.page-top[data-path="pages/index/index"]').getByRole('button', { name: '更多' }).waitFor()
    // The app starts offline only with its worker. Routes that are set before the worker's first request may miss all.
    if (contextOptions.serviceWorkers !== 'block')
      await page.waitForFunction(() => navigator.serviceWorker.controller && fetch('/worker.js'))
    return page
  }),
})

export { expect } from '@playwright/test'

/**
 * Opens a conversation from the list of the home page. Pass the text of an expected message: its arrival would move the
 * rows during the tap.
 */
export async function openChat(page: Page, name: string, newest = '') {
  const row = page.locator('.page-top [data-key]').filter({ has: page.getByText(name, { exact: true }) })
  await expect(row).toContainText(newest)
  await expect(row).toBeInViewport({ ratio: 1 })
  await row.tap()
  await page.locator('.page-top').getByRole('textbox', { name: '输入消息' }).waitFor()
}

export async function signInWithPassword(page: Page, uid: number, password = 'orvane123', query = '') {
  await page.goto(`/#/pages/auth/index?act=login&isagree=true${query}`)
  await page.getByPlaceholder(/手机号/).fill(`1380000000${uid}`)
  await page.getByPlaceholder(/密码/).fill(password)
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await page.locator('.page-top[data-path="pages/index/index"]').waitFor()
}
