/*
 * Lets a `Walk` act on one chat through the page of one or two tabs and through the server's own
 * functions, while a route plays the unreliable network. The test picks weighted steps from
 * `steps`, then repairs the line and compares chat, sent texts and list row with the server's
 * data. The walk object carries the shared state: the texts written, the last cleared id, the
 * connection and the random number. Its bookkeeping has to follow each step, as the final checks
 * rely on it.
 */
import type { Page, Route } from '@playwright/test'
import { dialogRows } from '../server/chat/conversationList'
import { messagesAfter, openConversation } from '../server/chat/conversations'
import { chatMessages, sendMessage } from '../server/chat/messages'
import { recall } from '../server/chat/recalls'
import { groups } from '../server/data/groups'
import { findMember } from '../server/data/members'
import { htmlToPlainText } from '../src/shared/chat/chatText'
import { type Site, expect, test } from './fixtures'

/*
 * Random walks through everything that can happen to a chat, which end with a comparison against the server. A seed
 * always takes the same steps. `WALKS=100-199 npx playwright test chatWalk` runs others than the usual ones.
 */
const [firstSeed = 1, lastSeed = firstSeed] = (process.env.WALKS ?? '1-3').split('-').map(Number)
const STEPS = 24
/** in a row; after a few more, the app would give the message up */
const MAX_BROKEN_POSTS = 2
const ME = 1
const PEER = 3

/** "lost": the server stores a message, but its answer is lost; "blind": nothing of the conversation is answered. */
type Line = 'good' | 'lost' | 'broken' | 'blind'

/** The server's word filter. */
const filtered = (text: string) => text.replaceAll('坏词', '****')

const top = (tab: Page) => tab.locator('.page-top')
const log = (tab: Page) => top(tab).getByRole('log')
const isInChat = async (tab: Page) => await top(tab).getAttribute('data-path') === 'page-dialog/index'

/**
 * Holds one walk: the tabs, the state of the network, and what the server should have at the end.
 * Steps on the page take a tab, while those of the other member go straight to the server's data.
 */
class Walk {
  readonly tabs: Page[]
  /** the member's texts as the server should store them, in their order */
  readonly written: string[] = []
  line: Line = 'good'
  isOnline = true
  private readonly site: Site
  private readonly place: { type: 'normal' | 'group', cid: number }
  private readonly startId: number
  /** the texts of own messages that were recalled */
  private readonly recalled = new Map<number, string>()
  private cleared = 0
  private state: number
  private count = 0
  private brokenPosts = 0
  /** When a page closes, the browser sends its intercepted requests again, past the filter. */
  private passing: Promise<unknown> = Promise.resolve()

  constructor(site: Site, tab: Page, seed: number) {
    this.site = site
    this.tabs = [tab]
    // The seed must not be 0: the state would stay 0 for good, and `pick` would return the first
    // choice each time.
    this.state = seed * 7919
    // Seeds that divide by 3 walk through the group, the others through the private chat, so the
    // usual seeds 1 to 3 cover both.
    this.place = seed % 3 ? { type: 'normal', cid: PEER } : { type: 'group', cid: 101 }
    // Its notice would cover the chat.
    site.data.change(groups, { id: 101 }, { notice: '', description_img: '' })
    // Makes sure that there is a last message whose id can mark the start. Only messages after it
    // may be recalled by a step, and only they are compared by their text.
    this.receive(1)
    this.startId = this.stored().at(-1)!.id
  }

  /**
   * Multiplies the state and keeps the remainder, which stays below 2^53 and is therefore exact.
   * Seed 1 starts at 7919, and the first call makes it 382258049; among 33 choices that gives
   * index 8. Each call moves the state on, so one more or one less shifts all later steps.
   */
  pick<T>(choices: T[]): T {
    this.state = this.state * 48_271 % 2_147_483_647
    return choices[this.state % choices.length]!
  }

  /**
   * In a private chat each side knows the conversation by the other's id: 3 for the member, 1 for
   * the peer. In the group both use the same id.
   */
  private conversation(uid: number) {
    const { type, cid } = this.place
    return openConversation(this.site.data, findMember(this.site.data, uid)!, type, type === 'normal' && uid === PEER ? ME : cid)
  }

  private stored = () => messagesAfter(this.site.data, this.conversation(ME), 0)
  private row = (tab: Page) => top(tab).locator(`[data-key="${this.place.type}${this.place.cid}"]`)

  /** Stands between the phone and the server, as its network and as the server's word filter. */
  pass(route: Route, hidesIds: boolean) {
    // A request may fail because its page has gone, so both failures are swallowed. That way
    // `passing` never rejects, and it settles only when all requests up to now have.
    const passed = this.intercept(route, hidesIds).catch(() => route.abort().catch(() => {}))
    this.passing = Promise.all([this.passing, passed])
    return passed
  }

  private async intercept(route: Route, hidesIds: boolean) {
    const request = route.request()
    const name = new URL(request.url()).searchParams.get('r')
    // Remembers the line at the start of the request, so a step that changes it in the meantime
    // doesn't affect this one.
    const { line } = this
    const isPost = name === 'dialog.postchat'
    // On a broken line two posts in a row fail, and the third passes and sets the count back to 0.
    // The count only rises on a broken line, as the conditions before it stop the evaluation
    // otherwise.
    if (isPost && line === 'broken' && this.brokenPosts++ < MAX_BROKEN_POSTS)
      return route.abort()
    // The filter changes the request, so the server stores the masked text. Other requests keep
    // their body.
    const response = await route.fetch({ postData: isPost ? filtered(request.postData()!) : undefined })
    if (isPost)
      this.brokenPosts = 0
    // The request has already reached the server here, so its effect stays while the phone sees a
    // failure. A retry then must not store the message twice.
    if ((line === 'blind' && name !== 'appmaindialogs') || (line === 'lost' && (isPost || name === 'dialog.cancelchat')))
      return route.abort()
    const body = await response.text()
    // Renaming the field makes the app work with a server that doesn't tell the id of the last
    // message.
    await route.fulfill({ contentType: 'application/json', body: hidesIds ? body.replaceAll('"last_message_id"', '"unknown"') : body })
  }

  async open(tab: Page) {
    if (await isInChat(tab))
      return
    // Dispatches the click directly, so it works even if something covers the row or it is off the
    // screen.
    await this.row(tab).dispatchEvent('click')
    await top(tab).getByRole('textbox', { name: '输入消息' }).waitFor()
  }

  async leave(tab: Page) {
    if (await isInChat(tab))
      await top(tab).getByRole('button', { name: '返回' }).tap()
    await this.row(tab).waitFor()
  }

  async write(tab: Page) {
    // The count rises on each call, whatever is picked, and the last two entries are then the
    // same: from 4, both read `我5`. Numbered texts are thus unique within a walk, while `好` comes
    // up again and again, so messages can't be told apart by their text.
    const text = this.pick(['好', '好', '这是坏词吧', `我${++this.count}`, `我${this.count}`])
    await this.open(tab)
    await top(tab).getByRole('textbox', { name: '输入消息' }).tap()
    await tab.keyboard.insertText(text)
    await top(tab).getByRole('button', { name: '发送', exact: true }).tap()
    // Notes the text as the server will have it after the filter, in the order of writing, even if
    // it can't be sent yet.
    this.written.push(filtered(text))
  }

  receive(count: number) {
    for (let sent = 0; sent < count; sent++)
      sendMessage(this.site.data, this.conversation(PEER), { highmode: 0, message: `他${++this.count}` })
  }

  peerRecalls() {
    const own = this.stored().filter(({ id, uid, highmode }) => id > this.startId && uid === PEER && !highmode)
    // Usually takes the newest message; 35 reaches back to one that the page may no longer draw.
    // With fewer messages there is none, and the step does nothing.
    const message = own.at(-this.pick([1, 1, 2, 35]))
    if (message)
      recall(this.site.data, this.conversation(PEER), message, 'self')
  }

  /** Recalls or deletes the newest message that the server has, as far as the tab knows. */
  async cancel(tab: Page) {
    await this.open(tab)
    // Leaves out rows that the server hasn't confirmed, as these have a temporary id.
    const row = log(tab).locator('[id^=message]:not([id^=messagetemp])').filter({ has: tab.locator('.content') }).last()
    // The row id `message57` gives 57. Without a row it is 0, which the check against the start
    // rules out.
    const id = await row.count() ? Number((await row.getAttribute('id'))!.slice('message'.length)) : 0
    const message = this.stored().find(other => other.id === id && id > this.startId && other.highmode < 2)
    if (!message)
      return
    const bubble = log(tab).locator(`#message${id} .content`)
    // What came while the phone was offline may just have moved it off the screen.
    if (!await bubble.dispatchEvent('pointerdown', { isPrimary: true }, { timeout: 5000 }).then(() => true, () => false))
      return
    // The press is held until the menu has opened, and only then released.
    await tab.getByRole('menu').waitFor()
    await tab.locator('body').dispatchEvent('pointerup')
    // The click right after a long press is ignored.
    await tab.evaluate(() => new Promise(go => setTimeout(go, 60)))
    await tab.getByRole('menuitem', { name: /撤回|删除/ }).tap()
    await tab.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
    await tab.getByRole('dialog').waitFor({ state: 'hidden' })
    // Keeps the text of an own message, as `expectSentOnce` still expects it in its place after
    // the recall.
    if (message.uid === ME)
      this.recalled.set(id, htmlToPlainText(message.message))
  }

  /** Sends a message from a page above the chat, as the cashier does, and gets a reply there. */
  async sendFromAbove(tab: Page) {
    // Another tab wouldn't learn of the message.
    if (!this.isOnline || this.line !== 'good' || this.tabs.length > 1)
      return
    await this.open(tab)
    // Messages still waiting would reach the server after the one sent below, and `written` would
    // no longer be in the server's order.
    await this.untilSent(tab)
    await top(tab).getByRole('button', { name: '菜单' }).tap()
    // The chat is out of the document while the other page covers it, so what comes now arrives
    // without it being shown.
    await log(tab).waitFor({ state: 'detached' })
    const text = `付${++this.count}`
    const { id } = sendMessage(this.site.data, this.conversation(ME), { highmode: 0, message: text })
    this.written.push(text)
    this.receive(1)
    await tab.waitForTimeout(300)
    await top(tab).getByRole('button', { name: '返回' }).tap()
    await log(tab).locator(`#message${id}`).waitFor()
  }

  async clear(tab: Page) {
    if (!this.isOnline || this.line !== 'good')
      return
    await this.open(tab)
    await this.untilSent(tab)
    // A fresh message gives the clearing a known end: once the tab shows its id, the server and
    // the page agree on what is cleared.
    this.receive(1)
    const { id } = this.stored().at(-1)!
    await log(tab).locator(`#message${id}`).waitFor()
    await top(tab).getByRole('button', { name: '菜单' }).tap()
    await top(tab).getByText('清空聊天记录').tap()
    await tab.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
    await tab.getByRole('dialog').waitFor({ state: 'hidden' })
    await top(tab).getByRole('button', { name: '返回' }).tap()
    await log(tab).waitFor()
    // Everything up to this id should be gone from the chat, and `expectChat` and `expectRow`
    // leave it out.
    this.cleared = id
  }

  async setOnline(isOnline: boolean) {
    if (isOnline === this.isOnline)
      return
    this.isOnline = isOnline
    // The server is up again before the browser goes online, so the app's first attempt can
    // succeed. The browser's state applies to the context and thus to both tabs.
    await (isOnline ? this.site.start() : this.site.stop())
    await this.tabs[0]!.context().setOffline(!isOnline)
  }

  async restart(tab: Page) {
    // Requests still under way have to settle first, or the browser would repeat them past the
    // route when the page goes.
    await this.passing
    await tab.goto('about:blank')
    await tab.goto('/')
    await this.row(tab).waitFor()
  }

  async toggleSecondTab() {
    if (this.tabs.length > 1) {
      await this.passing
      // Either tab may be closed, so the first entry of `tabs` isn't always the page the walk
      // began with.
      return this.tabs.splice(this.pick([0, 1]), 1)[0]!.close()
    }
    const tab = await this.tabs[0]!.context().newPage()
    this.tabs.push(tab)
    await this.restart(tab)
  }

  async untilSent(tab: Page) {
    await expect(log(tab).locator('[id^=messagetemp]')).toHaveCount(0, { timeout: 45_000 })
  }

  /** The rows of the chat from its start, which the page only draws while they are near the screen. */
  private readChat = (tab: Page) => log(tab).evaluate(async (rows) => {
    // Scrolls up in steps and collects rows by id, so a row that is met twice counts once, with
    // its latest text. It ends after four rounds in a row without movement or loading. Rows with a
    // temporary id would give no number, so `untilSent` has to come first. Going back to 0 lets a
    // repeated read begin at the same place.
    const list = rows.parentElement!
    const seen = new Map<number, string>()
    for (let rests = 0; rests < 4;) {
      for (const row of rows.querySelectorAll('[id^=message]'))
        seen.set(Number(row.id.slice('message'.length)), (row.querySelector('.content') ?? row).textContent!.trim())
      const before = list.scrollTop
      list.scrollTop -= 1200
      await new Promise(go => setTimeout(go, 60))
      rests = list.scrollTop === before && !rows.querySelector('.van-loading') ? rests + 1 : 0
    }
    list.scrollTop = 0
    return [...seen].sort(([one], [other]) => one - other)
  })

  async expectChat(tab: Page) {
    await this.untilSent(tab)
    // Messages up to the start are compared by id alone. Later ones include the text, and any
    // notice of a recall is reduced to one word, as in `57 recalled`, since its wording may differ
    // between page and server.
    const line = (id: number, text: string) => id > this.startId ? `${id} ${text.includes('撤回了一条消息') ? 'recalled' : text}` : `${id}`
    await expect(async () => {
      const shown = (await this.readChat(tab)).map(([id, text]) => line(id, text))
      const stored = chatMessages(this.site.data, this.conversation(ME), this.stored().filter(({ id }) => id > this.cleared))
      expect(shown).toEqual(stored.map(({ id, message }) => line(Number(id), htmlToPlainText(message))))
    }).toPass({ timeout: 30_000 })
  }

  expectSentOnce() {
    // Compares whole lists, so a lost message, one stored twice or two in the wrong order all
    // fail.
    const own = this.stored().filter(({ id, uid }) => id > this.startId && uid === ME)
    // A request that is on its way during a restart slips past the filter.
    expect(own.map(({ id, message }) => filtered(this.recalled.get(id) ?? htmlToPlainText(message)))).toEqual(this.written)
  }

  async expectRow(tab: Page) {
    await expect(async () => {
      // Takes the expected row from the server's own list, and tries again until the page has
      // caught up.
      const rows = await dialogRows(this.site.data, findMember(this.site.data, ME)!)
      const { message, nicknametext, noread } = rows.find(({ type, cid }) => type === this.place.type && cid === this.place.cid)!
      // If the last message is among the cleared ones, the preview has to be empty.
      const preview = this.stored().at(-1)!.id > this.cleared ? nicknametext + message : ''
      expect((await this.row(tab).locator('.preview').innerText()).trim()).toBe(preview)
      // No unread messages means no mark at all; 99 is shown as it is, and 100 as `99+`.
      expect(await this.row(tab).locator('.mark').allInnerTexts()).toEqual(noread ? [noread > 99 ? '99+' : String(noread)] : [])
    }).toPass({ timeout: 30_000 })
  }

  unread = () => this.conversation(ME).participant.unread
}

/**
 * Each step has a name for the report, a weight and its action. The weights add up to 33, so
 * writing, with 7, comes up in about one step of five. Changing the order or a weight gives each
 * seed another walk.
 */
const steps: [name: string, weight: number, take: (walk: Walk, tab: Page) => unknown][] = [
  ['write', 7, (walk, tab) => walk.write(tab)],
  ['receive', 4, walk => walk.receive(walk.pick([1, 1, 3, 45]))],
  ['peer recalls', 2, walk => walk.peerRecalls()],
  ['recall or delete', 2, (walk, tab) => walk.cancel(tab)],
  ['connection', 3, walk => walk.setOnline(!walk.isOnline)],
  ['line', 3, walk => walk.line = walk.pick<Line>(['good', 'good', 'lost', 'lost', 'broken', 'blind'])],
  ['open', 1, (walk, tab) => walk.open(tab)],
  ['leave', 2, (walk, tab) => walk.leave(tab)],
  ['restart', 2, (walk, tab) => walk.restart(tab)],
  ['second tab', 2, walk => walk.toggleSecondTab()],
  ['send from above', 3, (walk, tab) => walk.sendFromAbove(tab)],
  ['clear', 1, (walk, tab) => walk.clear(tab)],
  ['wait', 1, (_, tab) => tab.waitForTimeout(1200)],
]

for (let seed = firstSeed; seed <= lastSeed; seed++) {
  test(`a chat agrees with the server after random walk ${seed}`, async ({ member, site, dialect }) => {
    const walk = new Walk(site, await member(ME), seed)
    const [first] = walk.tabs as [Page]
    // Set on the context, so a second tab goes through it as well.
    await first.context().route(/r=(?:dialog|appmaindialogs)/, route => walk.pass(route, !!dialect))
    // The app was started before the route existed, so it starts again to have its first requests
    // pass through it.
    await walk.restart(first)
    await walk.open(first)
    await walk.leave(first)

    // Repeats each step as often as its weight says. Indexes 0 to 6 are `write` and 7 to 10
    // `receive`, so index 8, the first pick of seed 1, is `receive`.
    const weighted = steps.flatMap(step => Array<typeof step>(step[1]).fill(step))
    for (let taken = 0; taken < STEPS; taken++) {
      const [name, , take] = walk.pick(weighted)
      const tab = walk.pick(walk.tabs)
      await test.step(`${name} (tab ${walk.tabs.indexOf(tab) + 1}, ${walk.isOnline ? walk.line : 'offline'})`, async () => take(walk, tab))
    }
    // Repairs the line before going online, so what was held back can now be delivered.
    walk.line = 'good'
    await walk.setOnline(true)

    // Open chats first, as they are: opening one again would mend what it shows.
    for (const tab of walk.tabs) {
      if (await isInChat(tab)) {
        await walk.expectChat(tab)
        // A chat that stays open counts as read, so the server must come down to 0 unread as well.
        await expect.poll(walk.unread).toBe(0)
      }
    }
    for (const tab of walk.tabs)
      await walk.leave(tab)
    // Messages of a closed chat may still be waiting, so this leaves them time to be sent.
    await expect(async () => walk.expectSentOnce()).toPass({ timeout: 45_000 })
    for (const tab of walk.tabs)
      await walk.expectRow(tab)
    await walk.open(walk.tabs[0]!)
    await walk.expectChat(walk.tabs[0]!)
    // Checks once more, as opening the chat again must not have sent anything a second time.
    walk.expectSentOnce()
  })
}
