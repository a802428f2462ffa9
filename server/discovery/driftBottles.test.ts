/*
 * Tests throwing and picking up drift bottles through the app's routes, with a few direct looks at
 * the table. `emptySea` gives each test a sea without bottles and three members of known gender,
 * so the results depend only on what the test throws in. The cases cover who may get a bottle, how
 * picks are counted, the daily limits, and input that is refused. Several requests are sent at
 * once on purpose, to show that limits hold when they overlap.
 */
import { eq, ne } from 'drizzle-orm'
import { expect, it } from 'vitest'
import type { BottleAccount, BottlePage, LoggedBottle, PickedBottle, ThrownBottle } from '../../src/pages/driftbottle/driftbottle.dto'
import { now } from '../base/dates'
import { bottles } from '../data/driftBottles'
import { changeMember, findMember } from '../data/members'
import { blocks } from '../data/relations'
import { type Phone, start } from '../testing'

const here = { latitude: 30.2, longitude: 120.1 }
/**
 * `note` is spread last, so a test can replace the default text.
 */
const toss = (phone: Phone, note: Record<string, unknown>) => phone.post('driftbottle/index.post', { msg: '你好', ...note })
/**
 * A refusal carries `type` and no message text, so tests recognise a catch by its `msg`.
 */
const fish = (phone: Phone, place: Record<string, unknown> = here) => phone.post<PickedBottle & { type?: string }>('driftbottle/index.fish', place)

/** Phones of two men (1 and 2) and a woman (3), with no bottles yet. */
function emptySea() {
  // The phones keep the order of the uids, which the tests rely on when they name them.
  const [app, ...phones] = start(1, 2, 3)
  // Bottles that are already there could be picked instead of the test's own.
  app.data.db.delete(bottles).run()
  for (const uid of [1, 2, 3])
    changeMember(app.data, findMember(app.data, uid)!, { gender: uid === 3 ? 2 : 1 })
  return [app, ...phones] as const
}

// The columns are the bottle's options, the place where everybody fishes, and whether the man and
// the woman get it.
it.each([
  ['of the other gender', { gender: 2 }, {}, [false, true]],
  ['in the same city', { islimit: 1, ...here }, here, [true, true]],
  ['from another city', { islimit: 1, ...here }, { latitude: 40, longitude: 116 }, [false, false]],
  ['with a single pick', { hits: 1 }, {}, [true, false]],
])('gives a bottle %s only to members who match', async (_, note, place, got) => {
  const [, thrower, ...others] = emptySea()
  await toss(thrower, note)
  // Throwers don't get their own bottle, even when everything else matches.
  expect(await fish(thrower, place)).toMatchObject({ type: 'error' })
  // The man's request is sent first, which matters for the bottle with a single pick.
  const picked = await Promise.all(others.map(other => fish(other, place)))
  expect(picked.map(({ msg }) => msg === '你好')).toEqual(got)
  // The woman has had the bottle, was never allowed it, or finds its only pick used up, so her
  // second attempt fails in each case.
  expect((await fish(others[1]!, place)).type).toBe('error')
})

it('counts how often each bottle was picked', async () => {
  const [, thrower, man, woman] = emptySea()
  await toss(thrower, { msg: '一' })
  // The arrow function keeps the index that `map` passes from arriving as the place.
  await Promise.all([man, woman].map(picker => fish(picker)))
  await toss(thrower, { msg: '二' })
  // The man already had 一, so only 二 is left for him.
  await fish(man)
  const { list } = await thrower.post<BottlePage<ThrownBottle>>('driftbottle/index.myPlp', {})
  // The newest bottle comes first: 二 was picked once, 一 by both.
  expect(list.map(({ msg, getnum }) => [msg, getnum])).toEqual([['二', 1], ['一', 2]])
})

it('gives no bottles of members who have blocked the picker or don\'t match their filter', async () => {
  const [app, thrower, man, woman] = emptySea()
  await toss(thrower, {})
  // The thrower blocks the man; the woman then asks for bottles from women only, while the thrower
  // is a man.
  app.data.add(blocks, { uid: 1, fuid: 2 })
  await woman.post('driftbottle/index.postSet', { gender: 2, islimit: 0 })
  expect([await fish(man), await fish(woman)]).toMatchObject([{ type: 'error' }, { type: 'error' }])
})

it('enforces the daily limits for simultaneous requests and for deleted bottles', async () => {
  const [app, thrower, picker] = emptySea()
  const thrown = await Promise.all(Array.from({ length: 7 }, () => toss(thrower, {})))
  // Two of the seven must fail although none of them could see the others finished.
  expect(thrown.filter(({ type }) => type === 'success')).toHaveLength(5)
  const { list: [newest] } = await thrower.post<BottlePage<ThrownBottle>>('driftbottle/index.myPlp', {})
  // Only the thrower may delete a bottle, so the picker's attempt is refused.
  expect(await picker.post('driftbottle/index.del', { type: 'plp', id: newest!.id })).toMatchObject({ type: 'error' })
  expect(await thrower.post('driftbottle/index.del', { type: 'plp', id: newest!.id })).toMatchObject({ type: 'success' })
  // Four bottles are left, but the deleted one still counts towards the five of the day.
  expect(await toss(thrower, {})).toMatchObject({ message: '每日最多投入5个漂流瓶' })

  // Written straight into the table, since a member could throw only five. Twelve bottles make
  // sure that the limit, not an empty sea, stops the picker.
  for (let count = 0; count < 12; count++)
    app.data.add(bottles, { uid: 4, msg: '早', addtime: now() })
  const fished = await Promise.all(Array.from({ length: 12 }, () => fish(picker)))
  expect(fished.filter(({ msg }) => msg)).toHaveLength(10)
  expect(await picker.get<BottleAccount>('driftbottle', { isTotal: 1 })).toMatchObject({ getnummy: 10, totallog: 10, sendnummy: 0 })
  expect((await picker.post<BottlePage<LoggedBottle>>('driftbottle/index.myLog', { page: 1 }))).toMatchObject({ page: 1, lastPage: 1 })
  // Deleting marks the row instead of removing it, and the refused attempt marked nothing.
  expect(app.data.db.select().from(bottles).where(eq(bottles.deleted, true)).all()).toHaveLength(1)
})

it('accepts only uploaded pictures', async () => {
  const [app, thrower] = emptySea()
  expect(await toss(thrower, { pics: '../orvane.db' })).toMatchObject({ message: '图片无效，请重新上传' })
  // Matches bottles of any member, so the refused throw must not have left a row behind.
  expect(app.data.db.select().from(bottles).where(ne(bottles.uid, 0)).all()).toEqual([])
})

it('refuses the same-city option without a position', async () => {
  const [, thrower, picker] = emptySea()
  expect(await toss(thrower, { islimit: 1 })).toMatchObject({ message: '未能获取您的位置，无法指定同城' })
  // The setting is stored without a position; the refusal comes only when fishing.
  await picker.post('driftbottle/index.postSet', { gender: 0, islimit: 1 })
  expect(await fish(picker, {})).toMatchObject({ message: '未能获取您的位置，无法只捞同城的瓶子' })
})
