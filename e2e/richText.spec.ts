/*
 * Checks how members' HTML is cleaned, first by the cleaning function alone, then in the chat. For
 * the first part the function is bundled once, kept as text and loaded into an empty page, where
 * each sample is compared with its exact result. The other tests write messages straight into the
 * site's data before the member signs in, then look at what the chat draws. They guard the number
 * of elements as much as their look.
 */
import { fileURLToPath } from 'node:url'
import { build } from 'vite'
import { expect, test, write } from './fixtures'

// Needs a real browser, whose parser decides how broken markup and disguised schemes are read.
let script = ''

test.beforeAll(async () => {
  // The bundle stays in memory and ignores the project's own configuration. The "iife" format puts
  // the exports on a global named "cleaner", which a plain script tag can load.
  const result = await build({
    configFile: false,
    logLevel: 'error',
    build: {
      write: false,
      lib: { entry: fileURLToPath(new URL('../src/components/basics/RichText/cleanHtml.ts', import.meta.url)), formats: ['iife'], name: 'cleaner' },
    },
  })
  // The build may return one result, a list of them or a watcher. A watcher has no output, which
  // leaves the script empty, and the samples then fail because "cleaner" doesn't exist.
  const [bundle] = Array.isArray(result) ? result : [result]
  const [chunk] = bundle && 'output' in bundle ? bundle.output : []
  script = chunk?.type === 'chunk' ? chunk.code : ''
})

const face = '<p><img src="https://cdn.test/1.gif" height="26px" style="vertical-align: middle" class="layim-chat-face"></p>'

/**
 * Samples that equal their result must pass untouched. Others lose just the offending part: a line
 * height of 999 goes, while an indent of 2em stays within 100px either way. A browser ignores
 * leading spaces, tabs and case in a scheme, so " JaVa\tscript:" would still run; the link keeps
 * its text but no address. Names of links are written as JSON to make such a tab visible.
 */
const cases: [name: string, html: string, clean: string][] = [
  ['formatting and line breaks', '<p>你好<b>世界</b><br></p>', '<p>你好<b>世界</b><br></p>'],
  ['a face', face, face],
  ['a warning icon', '<i class="cuIcon-warnfill text-orange margin-right-xs"></i>', '<i class="cuIcon-warnfill text-orange margin-right-xs"></i>'],
  ['classes that lay text over the page', '<div class="fixed inset-0 text-red">付款</div>', '<div class="text-red">付款</div>'],
  ['styles that move or load', '<span style="color: red; position: fixed; background-color: url(//spy.test); color: var(--x)">a</span>', '<span style="color: red">a</span>'],
  ['sizes without a limit', '<p style="line-height: 999; text-indent: 2em">a</p><img height="99999999" width="100%">', '<p style="text-indent: clamp(-100px, 2em, 100px)">a</p><img width="100%">'],
  ['scripts and handlers', '<img src="/a.png" onerror="alert(1)"><script>alert(1)</script><svg onload="alert(1)"></svg>', '<img src="/a.png">'],
  ['embedded pages and forms', '<iframe src="https://x.test"></iframe><form action="/x"><input name="p"></form>', ''],
  ['pictures that are no web address', '<img src="data:image/svg+xml,<svg/>"><img src="blob:https://x.test/1">', '<img><img>'],
  ['a page link', '<a href="/page-member/index?uid=5">A</a>', '<a href="/page-member/index?uid=5" target="_blank" rel="noopener noreferrer">A</a>'],
  ...['javascript:alert(1)', ' JaVa\tscript:alert(1)', 'data:text/html,x', 'vbscript:x', 'file:///etc/passwd'].map(
    (href): [string, string, string] => [`the link ${JSON.stringify(href)}`, `<a href="${href}">x</a>`, '<a target="_blank" rel="noopener noreferrer">x</a>'],
  ),
]

test('members’ HTML is cleaned', async ({ page }) => {
  await page.addScriptTag({ content: script })
  for (const [name, html, clean] of cases) {
    // The expression is sent as text, so the sample is written into it as a JSON string, quotes
    // and all.
    const result = await page.evaluate(`cleaner.cleanHtml(${JSON.stringify(html)})`)
    // A soft check goes on after a failure, so one run reports every sample that differs.
    expect.soft(result, name).toBe(clean)
  }
})

test('a text that would become too many elements is shown without formatting', async ({ site, member }) => {
  // These tags are never closed, so the parser opens them again in each following paragraph: 7000
  // paragraphs with 16 tags make 112,000 elements out of a short text. The classes differ because
  // the parser repeats at most three identical tags.
  const open = Array.from({ length: 16 }, (_, at) => `<b class="a${at}">`).join('')
  const paragraphs = '<p style="font-size: 20px"><span>字</span><strong>重点</strong></p>'.repeat(300)
  write(site, 2, 1, `<p>${open}甲${'<p><br>'.repeat(7000)}完`)
  write(site, 2, 1, `会议号 123456789${open}${'<br>'.repeat(12_000)}完`)
  // The rows are few beside that, but every cell reaches down through the rest of the table, so
  // the last row would lie beside 1999 earlier columns.
  write(site, 2, 1, `<table>${'<tr><td rowspan="65534">乙'.repeat(2000)}</table>`)
  write(site, 2, 1, `<i>长文</i>${paragraphs}`)
  write(site, 2, 1, '<div style="font-size: 260px; line-height: 0">会议号 123456789 大</div>')
  const page = await member(1)
  // The newest message is the one previewed in the chat list, so its text opens the chat.
  await page.getByText('会议号 123456789 大').click()

  const texts = page.locator('.message .text')
  await expect(texts.filter({ hasText: '甲' })).toHaveText(/^甲\s+完$/)
  await expect(texts.filter({ hasText: '完' }).getByText('会议号 123456789')).toBeVisible()
  await expect(texts.filter({ hasText: '长文' }).locator('strong')).toHaveCount(300)
  // The long text that keeps its formatting has 300 paragraphs of 3 elements, 900 in all. That
  // leaves fewer than 600 for the other four messages together.
  expect(await texts.locator('*').count()).toBeLessThan(1500)
  const large = texts.filter({ hasText: '大' })
  // Letters of 260px on lines of no height would stick out of their box. One pixel is allowed for
  // rounding.
  expect(await large.evaluate(text => text.scrollHeight - text.clientHeight)).toBeLessThanOrEqual(1)
})

test('of many formatted texts, those in view are shown with their formatting', async ({ site, member }) => {
  // Each text has 301 elements: a heading and 100 paragraphs of 3. One is modest, but fifteen make
  // 4515.
  const writeLong = (at: number) => write(site, 2, 1, `<h3>第${at}篇</h3>${'<p><span>字</span><strong>重点</strong></p>'.repeat(100)}`)
  for (let at = 1; at <= 14; at++)
    writeLong(at)
  // A short text second to last shows that formatting isn't kept for the newest message alone.
  write(site, 2, 1, `<p>会议号 123456789</p>${'<p><strong>议题</strong></p>'.repeat(20)}`)
  writeLong(15)
  const page = await member(1)
  await page.getByText('第15篇').click()
  const newest = page.locator('.message .text').filter({ hasText: '第15篇' })
  await expect(newest.locator('strong')).toHaveCount(100)
  // The chat opens at its end, so the last paragraph of the newest text is in view.
  await expect(newest.locator('strong').last()).toBeInViewport()
  await expect(page.locator('.message .text').filter({ hasText: '会议号' }).locator('strong')).toHaveCount(20)
})
