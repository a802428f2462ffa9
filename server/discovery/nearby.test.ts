// @vitest-environment node
import { expect, it } from 'vitest'
import type { NearsReply } from '../../src/components/members/nears/nears.dto'
import type { NearbyPage } from '../../src/page-ranking/nearby/nearby.dto'
import { createApp } from '../app'
import { positions } from '../data/nearby'
import { phone } from '../testing'

/**
 * More decimals than are kept: the first test expects 30.25 and 120.15 to be stored.
 */
const here = { poslat: 30.25471, poslng: 120.15312 }

/**
 * Builds a new app for each test, with phones for members 1 and 2. `seesLin` looks only at the
 * first page that member 2 gets.
 */
function open() {
  const app = createApp()
  const [lin, chen] = [phone(app, 1), phone(app, 2)]
  const nears = (query = {}) => chen.post<NearsReply>('ranking/nears', query)
  const seesLin = async () => (await nears()).members.some(({ url }) => url === 'member/index?uid=1')
  return { app, lin, chen, nears, seesLin }
}

it('lists members with a rounded position until they leave or hide', async () => {
  const { app, lin, seesLin } = open()
  // Without a stored position the reply is an empty list with a flag, not an error.
  expect(await lin.post('ranking/nears', {})).toMatchObject({ members: [], hasPosition: false })
  await lin.post('member/position', here)
  expect(app.data.find(positions, { uid: 1 })).toMatchObject({ lat: 30.25, lng: 120.15 })
  expect(await seesLin()).toBe(true)

  await lin.post('member/setting', { setkey: 'allow_search', setvalue: 0 })
  expect(await seesLin()).toBe(false)
  // Made findable again first, so that the absence checked below can only come from leaving.
  await lin.post('member/setting', { setkey: 'allow_search', setvalue: 1 })
  await lin.post('ranking/nearby', { clearexit: 'true' })
  expect(await seesLin()).toBe(false)
})

it('pages, sorts and filters the list', async () => {
  const { nears } = open()
  const pages = [await nears(), await nears({ page: 2 })].map(({ members }) => members.map(({ url }) => url))
  // The set is as large as both pages together only if no member appears twice.
  expect([pages[0]!.length, new Set(pages.flat()).size]).toEqual([15, pages.flat().length])
  // This order sorts by uid from the highest down.
  expect((await nears({ order: 'new' })).members[0]!.url).toBe('member/index?uid=38')
  const { members } = await nears({ gender: 2, tags: ['程序员', '设计师'] })
  // Tags are alternatives, while gender applies in addition: both occupations must occur, and
  // nothing else may.
  expect(new Set(members.map(({ gender, occupation }) => `${gender} ${occupation}`))).toEqual(new Set(['2 设计师', '2 程序员']))
})

it('accepts a profile only with the member\'s own pictures', async () => {
  const { lin, chen } = open()
  const { profile } = await lin.get<NearbyPage>('ranking/nearby')
  const filled = { ...profile, occupation: '店主', birthyear: 1990, birthmonth: 3, birthday: 5, height: 168, weight: 52 }
  const save = (cover: string) => lin.post('ranking/nearby', { saveprofile: 'true', profile: { ...filled, cover } })
  expect(await save('http://elsewhere.example/x.png')).toMatchObject({ type: 'error', message: '图片无效，请重新上传' })
  // Shows that the refused save left no reviewed profile behind.
  expect((await lin.get<NearbyPage>('ranking/nearby')).nearinfo.status).toBe(0)
  const pixel = Uint8Array.from(atob('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='), char => char.charCodeAt(0))
  // Both members upload the same bytes, so the refusal of `others` depends on who uploaded the
  // file and not on its content.
  const [path, others] = await Promise.all([lin, chen].map(async of => (await of.upload<{ message: { path: string } }>('attach/upload', pixel)).message.path)) as [string, string]
  expect(await save(others)).toMatchObject({ type: 'error' })
  expect(await save(path)).toMatchObject({ type: 'success' })
  expect((await lin.get<NearbyPage>('ranking/nearby')).nearinfo).toMatchObject({ status: 1, cover: expect.stringContaining(path) })
})
