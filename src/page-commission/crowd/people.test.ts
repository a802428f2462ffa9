/*
 * Checks what the list of the premium network relies on: reading star levels, ordering members,
 * the line of text below a name, the test for a complete profile, and unwrapping the server's
 * page. The cases use the mixed types that the server's fields allow, such as numbers sent as
 * text.
 */
import { expect, it } from 'vitest'
import { fnv1a32 } from '@/shared/contactsCompact'
import { finalizeRankUserOrder, userStarLevel } from '@/shared/crowdOrder'
import type { CrowdUser } from './crowd.dto'
import { buildCategoryNameMap, getPrefDesc, isRankUserProfileComplete, mapRankUser, PROFILE_TAG_CATEGORIES } from './people'
import { unwrapCrowdusersPayload } from './useCrowd'

// An exposure level of 0 is a real value and beats the display level of 5, whereas null is passed
// over. Fractions are cut off, 35 is capped at 20, and negative numbers and words give 0.
it.each([
  [{ exposure_star_level: 0, display_star_level: 5 }, 0],
  [{ exposure_star_level: null, display_star_level: '3.9' }, 3],
  [{ main_star_level: '' }, 0],
  [{ star_level: 35 }, 20],
  [{ adv_level: -2 }, 0],
  [{ advertiserStar: '很多' }, 0],
  [{}, 0],
])('stars of %j: %i', (user, stars) => expect(userStarLevel(user)).toBe(stars))

it('sorts paying members first, then by stars, then the rest in random order', () => {
  const user = (uid: number, stars = 0, isExposed = false) => ({ uid, stars, isExposed })
  const users = [user(1), user(2), user(3, 2), user(4, 5), user(5, 2), user(6, 0, true), user(7, 3, true), user(8, 3, true), user(9)]
  const uids = (seed: string) => finalizeRankUserOrder(users, seed).map(({ uid }) => uid)
  // Works out the expected order from uid and seed alone, so it doesn't depend on where a user
  // stood in the list.
  const shuffled = (seed: string, ...uids: number[]) => uids.sort((one, other) => fnv1a32(`${one}@${seed}`) - fnv1a32(`${other}@${seed}`))
  // 7 and 8 are exposed with equal stars, so the seed orders them. 6 is exposed without stars and
  // still comes before 4 with five. 3 and 5 tie at two stars and keep their given order under
  // every seed.
  for (const seed of ['1700000000000_k3x', '1700000000001_abc', ''])
    expect(uids(seed)).toEqual([...shuffled(seed, 7, 8), 6, 4, 3, 5, ...shuffled(seed, 1, 2, 9)])
  // Sorting page by page gives the same order as sorting everything at once.
  const joined = finalizeRankUserOrder([...finalizeRankUserOrder(users.slice(0, 4), 'a'), ...users.slice(4)], 'a')
  // Users 1 to 4 pass through the sort twice here. An order drawn anew on each call would move
  // them.
  expect(joined.map(({ uid }) => uid)).toEqual(uids('a'))
})

/**
 * The children come as an object with keys here, not as a list, and 34 must be found all the same.
 */
const names = buildCategoryNameMap([{ id: 7, name: '商务' }, { id: 12, name: '技术', children: { a: { id: 34, name: '程序员' } } }])

// In '12_34' the last code gives the name. 99 is unknown, so '12_99' falls back to 12, and a name
// such as '画家' stays as it is. Repeated entries are shown once, and the full-width comma separates
// too.
it.each<[number | undefined, Partial<CrowdUser>, string]>([
  [0, { occupation_tags: '12_34,12_34，7' }, '职业身份: 程序员、商务'],
  [0, { occupation_tags: '', occupation_categories: '12_99,画家' }, '职业身份: 技术、画家'],
  [1, { self_intro: '看云' }, '交友目的: 看云'],
  [2, { industry_tags: '教育, 餐饮 ,' }, '兴趣爱好: 教育、餐饮'],
  [3, { resource_provided_tags: '场地' }, '我的资源: 场地'],
  [4, { authenticated: 'yes' }, '优质领域认证用户'],
  [undefined, { interest: '阅读' }, '优质领域用户'],
])('the second line for category %s of %j', (category, user, line) => {
  // Index -1 finds no category, which leads to the general line instead of one about a field.
  expect(getPrefDesc(mapRankUser({ uid: 1, ...user }), PROFILE_TAG_CATEGORIES[category ?? -1], names)).toBe(line)
})

// With uid 12 the name "用户12" is refused, while "用户" alone passes. A picture made of spaces counts
// as none.
it.each([
  ['木子', 'a.png', true],
  ['用户', 'a.png', true],
  ['', 'a.png', false],
  ['用户12', 'a.png', false],
  ['微信用户', 'a.png', false],
  ['木子', ' ', false],
])('"%s" with the picture "%s" is shown in the square: %s', (nickname, avatar, isShown) => {
  expect(isRankUserProfileComplete(mapRankUser({ uid: 12, nickname, avatar }))).toBe(isShown)
})

// The page may lie in `message`, in `data` or at the top. A bare list has no further pages, and a
// refusal gives no page at all.
it.each([
  [{ message: { list: [1], has_more: true }, type: 'success' }, [1], true],
  [{ data: { list: [1], has_more: '1' } }, [1], true],
  [{ list: [1], has_more: 1 }, [1], true],
  [[1], [1], false],
  [{ message: '暂未开放', type: 'error' }, undefined, undefined],
])('unwraps the page from %j', (reply, list, has_more) => {
  const page = unwrapCrowdusersPayload(reply)
  // has_more is compared as a boolean because it comes as true, '1' or 1. Without a page both
  // values stay undefined.
  expect([page?.list, page && Boolean(page.has_more)]).toEqual([list, has_more])
})
