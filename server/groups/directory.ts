/*
 * Answers searches of the public group directory. Each filter helper turns one request parameter
 * into an SQL condition, or into undefined when it sets no restriction, and groupDirectory joins
 * them with the listing rules. The group id is always the last sort key, which keeps the order of
 * pages definite.
 */
import { and, desc, eq, gt, inArray, sql } from 'drizzle-orm'
import type { GroupDirectory } from '../../src/core/groups/groups.dto'
import { now } from '../base/dates'
import { groupCategories, industryName } from '../data/groupCategories'
import { groups } from '../data/groups'
import { paged } from '../paging'
import type { Call } from '../routing'
import { parseFields, text, whole } from '../routing'

/** The columns are written in full, since a bare "id" in the subquery would be that of `group_members`. */
const size = sql<number>`(SELECT count(*) FROM group_members WHERE group_members.gid = groups.id)`

/** Takes "20-100", "500" for 500 or more, and "0" for any size. */
function ofSize(people: unknown) {
  const [least = 0, most = 0] = text(people).split('-').map(whole)
  return and(least ? sql`${size} >= ${least}` : undefined, most ? sql`${size} <= ${most}` : undefined)
}

/**
 * A category includes its children, while 0 sets no restriction. Only top-level categories are
 * searched, so a child's id matches just itself.
 */
function ofCategory(id: number) {
  const children = groupCategories.find(category => category.id === id)?.children ?? []
  return id ? inArray(groups.category, [id, ...children.map(child => child.id)]) : undefined
}

function inRegion(value: unknown) {
  const { pName, cName, dName } = parseFields(value)
  // The labels for a whole region set no condition: a province with the city "全市" filters by
  // province alone.
  const named = ([[groups.province, pName, '全国'], [groups.city, cName, '全市'], [groups.dist, dName, '全区']] as const)
    .filter(([, name, all]) => text(name) && name !== all && name !== '全省')
  return and(...named.map(([column, name]) => eq(column, text(name))))
}

/** The nearest first, groups without a position last. On a flat map the distances are exact enough to sort by. */
function byDistance({ params }: Call) {
  const [lat, lng] = [params.lat, params.lng].map(value => Number(text(value)) || 0) as [number, number]
  // SQLite's cast reads the leading number, so "30.25,120.14" gives 30.25.
  const north = sql`(cast(${groups.position} as real) - ${lat})`
  // A degree of longitude shrinks with the cosine of the latitude; at 60° it counts half.
  const east = sql`((cast(substr(${groups.position}, instr(${groups.position}, ',') + 1) as real) - ${lng}) * ${Math.cos(lat * Math.PI / 180)})`
  // The comparison is 0 for groups with a position and 1 for those without. If both coordinates
  // are 0 or missing, no distance is sorted by.
  return [eq(groups.position, ''), ...lat || lng ? [sql`${north} * ${north} + ${east} * ${east}`] : []]
}

function directoryOrder(call: Call) {
  const sort = text(call.params.sort)
  if (sort === 'distance')
    return byDistance(call)
  // For "newest" the id alone decides. Otherwise groups whose pin hasn't run out come first,
  // ordered among themselves by refresh time, not by the end of the pin.
  return sort === 'newest' ? [] : [desc(gt(groups.top_time, now())), desc(groups.refreshed)]
}

export function groupDirectory(call: Call): GroupDirectory {
  const { category, people, regionSelect } = call.params
  const isListed = and(eq(groups.ishide, false), eq(groups.isExpose, true), gt(groups.exposed_until, now()))
  const { list } = paged(call, call.data.db
    .select({ id: groups.id, pic: groups.pic, name: groups.name, members: size, industry: groups.industry, tags: groups.tags, category: groups.category })
    .from(groups)
    .where(and(isListed, ofCategory(whole(category)), ofSize(people), inRegion(regionSelect)))
    .orderBy(...directoryOrder(call), desc(groups.id)))
  const categories = new Map(groupCategories.flatMap(one => [one, ...one.children ?? []]).map(({ id, name }) => [id, name]))
  return {
    title: '公域群组',
    groups: list.map(({ category, industry, ...group }) => ({ ...group, industry: industryName(industry), category_name: categories.get(category) ?? '' })),
  }
}
