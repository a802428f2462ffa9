/*
 * Lets members throw bottles with a note and pictures, pick random ones thrown by others, and page
 * through both histories. Throwing and picking first count the member's rows since the start of
 * the day, so the two tables themselves serve as the daily counters. Picking combines the wishes
 * saved earlier with the limits stored on each bottle, then records the pick, which keeps that
 * bottle from coming up again for the same member. The history functions take a limit and an
 * offset in the form that the pagination helper hands to its callback.
 */
import { and, count, desc, eq, gte, sql } from 'drizzle-orm'
import type { BottleWishes, LoggedBottle, PickedBottle, ThrownBottle } from '../../src/pages/driftbottle/driftbottle.dto'
import { attachmentUrl } from '../base/addresses'
import type { Coordinates } from '../base/coordinates'
import { distance, coordinatesOf } from '../base/coordinates'
import type { Data } from '../base/database'
import { fullTime, now, startOfDay } from '../base/dates'
import { bottlePicks, bottles, bottleWishes } from '../data/driftBottles'
import type { Member } from '../data/members'
import { members, whereActive } from '../data/members'
import { roundCoordinates } from '../data/nearby'
import { blocks } from '../data/relations'
import type { Call } from '../routing'
import { Refusal, text, whole } from '../routing'
import { ownPicture } from '../site/uploads'
import { distanceText } from './nearby'

/** per member and day */
const MAX_THROWS = 5
const MAX_PICKS = 10

const MAX_PICTURES = 3
const MAX_NOTE_LENGTH = 2000

/** km within which two members count as being in the same city */
const SAME_CITY = 50

/**
 * Clamps instead of refusing: with `most` 2, the number 7 becomes 2 and -1 becomes 0.
 */
const choice = (value: unknown, most: number) => Math.min(most, Math.max(0, whole(value)))

export const bottleLimits = { sendnum: MAX_THROWS, getnum: MAX_PICKS, pics: MAX_PICTURES }

/**
 * Ignores the `deleted` flag, so a bottle or pick marked as deleted still uses up one of the day's
 * tries. The `!` holds because a count without grouping gives a row even when nothing matches.
 */
const countToday = (data: Data, table: typeof bottles | typeof bottlePicks, uid: number) =>
  data.db.select({ count: count() }).from(table).where(and(eq(table.uid, uid), gte(table.addtime, startOfDay()))).get()!.count

export const bottlesUsedToday = (data: Data, uid: number) => ({ sendnummy: countToday(data, bottles, uid), getnummy: countToday(data, bottlePicks, uid) })

/**
 * A member who never saved wishes gets 0 for both, which findBottle treats as no restriction.
 */
export const wishesOf = (data: Data, uid: number): BottleWishes => {
  const { gender = 0, islimit = 0 } = data.find(bottleWishes, { uid }) ?? {}
  return { gender, islimit }
}

export function saveWishes({ data, params }: Call, { uid }: Member) {
  data.remove(bottleWishes, { uid })
  data.add(bottleWishes, { uid, gender: choice(params.gender, 2), islimit: choice(params.islimit, 1) })
}

/** The position that the phone sends, rounded for privacy like those of members nearby. */
function positionIn({ params }: Call): Coordinates | undefined {
  // Stays undefined without usable coordinates; the callers decide whether that matters.
  const place = coordinatesOf(params.latitude, params.longitude)
  return place && roundCoordinates(place)
}

export function throwBottle(call: Call, { uid }: Member) {
  const { data, params } = call
  const msg = text(params.msg)
  // Splitting an empty string gives one empty entry, which the filter drops, so a bottle without
  // pictures gets an empty list.
  const pics = text(params.pics).split(',').filter(Boolean).map(path => ownPicture(call, path))
  if (!msg)
    throw new Refusal('请输入纸条内容')
  if (msg.length > MAX_NOTE_LENGTH)
    throw new Refusal(`纸条内容最多${MAX_NOTE_LENGTH}个字`)
  if (pics.length > MAX_PICTURES)
    throw new Refusal(`最多上传${MAX_PICTURES}张图片`)
  if (countToday(data, bottles, uid) >= MAX_THROWS)
    throw new Refusal(`每日最多投入${MAX_THROWS}个漂流瓶`)
  const place = positionIn(call)
  const islimit = whole(params.islimit) === 1
  // findBottle lets a limited bottle through only with a known distance, so without a position
  // nobody could ever pick it.
  if (islimit && !place)
    throw new Refusal('未能获取您的位置，无法指定同城')
  // Spreading an undefined `place` adds no fields, so an unlimited bottle can be stored without
  // coordinates. `hits` is the number of picks the bottle allows, where 0 means no limit.
  data.add(bottles, {
    uid,
    msg,
    pics,
    gender: choice(params.gender, 2),
    islimit,
    hits: Math.max(0, whole(params.hits)),
    ...place,
    addtime: now(),
  })
}

/** A random bottle that the member hasn't picked before, and where the filters of both members match. */
function findBottle(data: Data, me: Member, here: Coordinates | undefined) {
  const wishes = wishesOf(data, me.uid)
  // Refused here because every candidate would fail the distance check below, which would look
  // like an empty sea.
  if (wishes.islimit && !here)
    throw new Refusal('未能获取您的位置，无法只捞同城的瓶子')
  // Gender has to match both ways, with 0 accepting anyone: the bottle's choice against the
  // picker, and the picker's wish against the thrower. A bottle with `hits` 3 is offered while it
  // has 0 to 2 picks. A block in either direction rules it out.
  const candidates = data.db.select({ bottle: bottles, thrower: members }).from(bottles).innerJoin(members, eq(members.uid, bottles.uid)).where(sql`
    ${bottles.uid} <> ${me.uid} AND ${bottles.deleted} = 0 AND ${whereActive}
    AND ${bottles.gender} IN (0, ${me.gender}) AND ${wishes.gender} IN (0, ${members.gender})
    AND (${bottles.hits} = 0 OR ${bottles.hits} > (SELECT count(*) FROM ${bottlePicks} picks WHERE picks.bottle = ${bottles.id}))
    AND NOT EXISTS (SELECT 1 FROM ${bottlePicks} picks WHERE picks.bottle = ${bottles.id} AND picks.uid = ${me.uid})
    AND NOT EXISTS (SELECT 1 FROM ${blocks} b WHERE (b.uid = ${me.uid} AND b.fuid = ${bottles.uid}) OR (b.uid = ${bottles.uid} AND b.fuid = ${me.uid}))
  `).orderBy(sql`random()`).all()
  // Distance is checked after the query, and the first match in the shuffled order wins, so the
  // choice stays random among the bottles that pass. If either side limits to the same city, an
  // unknown distance fails and exactly 50 km passes.
  return candidates.map(({ bottle, thrower }) => {
    // Compares with null because 0 is a valid latitude and longitude.
    const there = bottle.lat === null || bottle.lng === null ? undefined : { lat: bottle.lat, lng: bottle.lng }
    return { bottle, thrower, km: here && there && distance(here, there) }
  }).find(({ bottle, km }) => !(bottle.islimit || wishes.islimit) || (km !== undefined && km <= SAME_CITY))
}

const genderTexts = ['', '男生', '女生']

const noteOf = ({ msg, pics }: typeof bottles.$inferSelect) => ({ msg, msgAuto: { filtration: '' }, pics: pics.map(attachmentUrl) })

/**
 * The pick is recorded only once a bottle is found, so a search that ends in a refusal doesn't use
 * up one of the day's tries.
 */
export function pickBottle(call: Call, me: Member): PickedBottle {
  const { data } = call
  if (countToday(data, bottlePicks, me.uid) >= MAX_PICKS)
    throw new Refusal(`每日最多捕捞${MAX_PICKS}次`)
  const found = findBottle(data, me, positionIn(call))
  if (!found)
    throw new Refusal('海里暂时没有瓶子，过一会儿再来吧')
  const { bottle, thrower: { uid, gender, avatar, nickname, bio }, km } = found
  data.add(bottlePicks, { bottle: bottle.id, uid: me.uid, addtime: now() })
  return { uid, mcuid: uid, genderText: genderTexts[gender] ?? '', avatar, nickname, realname: '', bio, km: km === undefined ? '' : distanceText(km), ...noteOf(bottle) }
}

const PAGE_SIZE = 10

/** Pagination with the number of the last page. */
export function bottlePage<Row>({ params }: Call, total: number, rows: (limit: number, offset: number) => Row[]) {
  const page = Math.max(1, whole(params.page))
  // Page 3 starts at offset 20. A total of 21 gives 3 as the last page, and a total of 0 gives 0
  // although `page` is at least 1.
  return { list: rows(PAGE_SIZE, (page - 1) * PAGE_SIZE), page, lastPage: Math.ceil(total / PAGE_SIZE), total, limit: PAGE_SIZE }
}

/**
 * These totals skip deleted rows just as the lists below do; otherwise the last page could be
 * empty.
 */
export const countThrown = (data: Data, uid: number) => data.count(bottles, { uid, deleted: false })
export const countPicked = (data: Data, uid: number) => data.count(bottlePicks, { uid, deleted: false })

export function thrownBottles({ db }: Data, uid: number, limit: number, offset: number): ThrownBottle[] {
  // "bottles.id" is written out: drizzle would write just "id" here, which SQLite takes for the id of `picks`.
  const picked = sql<number>`(SELECT count(*) FROM ${bottlePicks} picks WHERE picks.bottle = bottles.id)`
  return db.select({ bottle: bottles, picked }).from(bottles)
    .where(and(eq(bottles.uid, uid), eq(bottles.deleted, false)))
    .orderBy(desc(bottles.id)).limit(limit).offset(offset).all()
    .map(({ bottle, picked }) => ({
      id: bottle.id,
      createtime: fullTime(bottle.addtime),
      getnum: picked,
      gender: bottle.gender,
      islimit: Number(bottle.islimit),
      hits: bottle.hits,
      ...noteOf(bottle),
    }))
}

/**
 * Looks at the pick's own `deleted` flag and not at the bottle's, so a bottle marked as deleted by
 * its thrower remains in the log of those who picked it.
 */
export function pickedBottles({ db }: Data, uid: number, limit: number, offset: number): LoggedBottle[] {
  return db.select({ pick: bottlePicks, bottle: bottles, thrower: members }).from(bottlePicks)
    .innerJoin(bottles, eq(bottles.id, bottlePicks.bottle)).innerJoin(members, eq(members.uid, bottles.uid))
    .where(and(eq(bottlePicks.uid, uid), eq(bottlePicks.deleted, false)))
    .orderBy(desc(bottlePicks.id)).limit(limit).offset(offset).all()
    .map(({ pick, bottle, thrower }) => ({
      logid: pick.id,
      logcreatetime: fullTime(pick.addtime),
      uidP: thrower.uid,
      avatarP: thrower.avatar,
      usernameP: thrower.nickname,
      bioP: thrower.bio,
      genderP: thrower.gender,
      ...noteOf(bottle),
    }))
}
