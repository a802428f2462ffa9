import { readFileSync } from 'node:fs'
import type { Page, Request } from '@playwright/test'
import { openConversation } from '../server/chat/conversations'
import { mergedRecord } from '../server/chat/forwarding'
import { sendMessage } from '../server/chat/messages'
import { findMember, members } from '../server/data/members'
import { moments } from '../server/data/moments'
import { redpackets } from '../server/data/redpackets'
import { changeSite } from '../server/data/site'
import { Dialect } from '../server/site/dialect'
import { relaunch } from '../src/core/openModes'
import { expect, type Site, test } from './fixtures'

/*
 * The local server's own replies hide a missing conversion, so the run that would use them writes empty values as null
 * here. A component that can't read its data throws, and the error in the console fails the journey.
 */
test.beforeEach(({ site, dialect }) => void site.app.use(Dialect).choose(dialect ?? 'nulls'))

const top = (page: Page) => page.locator('.page-top')

/** Read as text, since Node can't load the registry's components. Signing in and calls have journeys of their own. */
const paths = [...readFileSync('src/pages.ts', 'utf8').matchAll(/^ {2}\['([^']+)'/gm)]
  .map(([, path = '']) => path)
  .filter(path => !/^pages\/(?:auth|trtc)\//.test(path))

/** Who has something to see on a page, where it isn't the operator. The first match counts. */
const owners: [RegExp, number][] = [
  [/^page-commission\/(?:area|team)-apply/, 2],
  [/^page-commission\//, 5],
  [/^page-botcourse\/|^page-member\/bot/, 2],
  [/^page-mall\/|^page-operator\/(?:home|review)/, 3],
  [/^pages\/(?:detect|friend|redpacket)\/|^page-(?:member|credit|recommend|dialog)\//, 1],
]
const OPERATOR = 4

const ownerOf = (path: string) => owners.find(([pattern]) => pattern.test(path))?.[1] ?? OPERATOR

/** The queries of the pages that need one; the first match counts. It adds the records that the sample data lack. */
function queriesFor({ data, url }: Site): [RegExp, object][] {
  const lin = findMember(data, 1)!
  const chat = openConversation(data, lin, 'normal', 2)
  const record = sendMessage(data, chat, mergedRecord(data, lin, [sendMessage(data, chat, { highmode: 0, message: '周末见' })]))
  const packet = data.add(redpackets, { tid: '1', uid: 1, touid: 2, gid: 0, account: 'credit2', cents: 100, counts: 1, shares: [100], remark: '恭喜发财', addtime: 1, expires: 2 })
  return [
    [/album\/detail/, { aid: 1 }],
    [/botcourse\//, { id: 1, course_id: 1 }],
    [/study-article|follow-label-m|ranking\/index/, { id: 1 }],
    [/credit\/pay$/, { tid: '20260101080000000001' }],
    [/credit\/transfer|member\/index|recommend\/personal|friend-label-assign/, { uid: 2, fuid: 2 }],
    [/dialog\/(?:share|forward-bundle)/, { mid: record.id }],
    [/dialog\/index|friend\/share|redpacket\/post/, { cid: 2, type: 'normal' }],
    [/group\/join/, { gid: 103 }],
    [/group\/|material\//, { gid: 102, mid: 102, id: 1, uid: 1 }],
    [/bot-feature/, { code: 'p_hello' }],
    [/member\/more/, { Data: JSON.stringify({ member: { uid: 2 } }) }],
    [/provider\/detail|friend\/apply/, { uid: 6 }],
    [/recommend\/(?:card-details|complete)/, { uid: 5, task_id: 2, task_type: 1 }],
    [/friend\/recommend|redpacket\/record/, { gid: 101 }],
    [/redpacket\/detail/, { id: packet.id }],
    [/report\//, { type: 'moment', id: 2 }],
    [/web\//, { url: encodeURIComponent(`${url}/addons/velmora/static/privacy.html`) }],
  ]
}

/** Gives a function that waits until the replies to all calls of a phone are drawn. */
function watchCalls(page: Page) {
  const running = new Set<Request>()
  page.on('request', request => request.url().includes('/api/') && running.add(request))
  page.on('requestfinished', request => running.delete(request))
  page.on('requestfailed', request => running.delete(request))
  return () => expect.poll(async () => {
    const before = running.size
    await page.evaluate(() => new Promise(resolve => requestAnimationFrame(() => requestAnimationFrame(resolve))))
    return before + running.size
  }, { intervals: [10] }).toBe(0)
}

/** Some pages lead on at once, so the phone itself notes which ones it has shown. */
const noteShownPages = (page: Page) => page.evaluateHandle(() => {
  const shown = new Set<string | undefined>()
  new MutationObserver(() => document.querySelectorAll<HTMLElement>('.page').forEach(({ dataset }) => shown.add(dataset.path)))
    .observe(document.body, { childList: true, subtree: true })
  return shown
})

/** Names, signatures and places as long as members may make them, without a space at which they could wrap. */
function writeLongTexts({ data }: Site) {
  data.db.update(members).set({ nickname: 'Wolkenkuckucksheimer', bio: '山高水长'.repeat(75) }).run()
  data.db.update(moments).set({ position: { name: 'Q'.repeat(100), address: '长街'.repeat(100), latitude: 30, longitude: 120 } }).run()
}

/** The buttons that lie beyond the edge of the screen, where no scrolling reaches them. */
const unreachableButtons = (page: Page) => top(page).getByRole('button').evaluateAll(buttons => buttons.filter((button) => {
  if (button.getBoundingClientRect().right <= innerWidth + 1)
    return false
  let parent = button.parentElement
  while (parent && !parent.matches('.page-scroll, .van-swipe') && !/auto|scroll/.test(getComputedStyle(parent).overflowX))
    parent = parent.parentElement
  return !parent || parent.matches('.page-scroll')
}).map(({ outerHTML }) => outerHTML.slice(0, 100)))

for (const uid of new Set(paths.map(ownerOf))) {
  test(`every page opens without an error: those of member ${uid}`, async ({ member, site }) => {
    const queries = queriesFor(site)
    writeLongTexts(site)
    const phone = await member(uid)
    const drawn = watchCalls(phone)
    const shown = await noteShownPages(phone)
    await expect.poll(() => site.data.isOnline(uid)).toBe(true)
    for (const path of paths.filter(path => ownerOf(path) === uid)) {
      await test.step(path, async () => {
        const [, data = {}] = queries.find(([pattern]) => pattern.test(path)) ?? []
        site.data.push(uid, { type: 'redirect', page: `/${path}`, data, mode: relaunch })
        await phone.waitForFunction(([shown, path]) => shown.has(path), [shown, path] as const)
        await drawn()
        expect(await top(phone).getByText('加载失败').count()).toBe(0)
        expect(await unreachableButtons(phone)).toEqual([])
      })
    }
  })
}

test('every tab of the home page shows its content', async ({ member, site }) => {
  changeSite(site.data, { tabs: 'dialogs,contacts,more,mine,nearby,moment,mall' })
  const lin = await member(1)
  const drawn = watchCalls(lin)
  const contents = { 通讯录: '新的朋友', 发现: '新人榜', 我的: '设置', 附近: '定位', 商城: '公告', 动态: '风景' }
  for (const [name, content] of Object.entries(contents)) {
    await top(lin).getByRole('navigation').getByRole('button', { name }).tap()
    await expect(top(lin).getByText(content).filter({ visible: true }).first()).toBeVisible()
    await drawn()
  }

  const moments = top(lin).getByRole('article').filter({ visible: true })
  await top(lin).getByRole('tab', { name: '风景' }).tap()
  await drawn()
  await expect(moments.first()).toBeInViewport()
})
