/*
 * Serves one page of a ranking chosen by id. Rankings by distance sort the findable members in
 * memory, while the others are sorted and paged by the database. Both paths produce the same kind
 * of row, in which only the first fills in the distance.
 */
import { desc, sql } from 'drizzle-orm'
import type { RankedMember, RankingReply } from '../../src/page-ranking/index/ranking.dto'
import { distance } from '../base/coordinates'
import { members, whereActive } from '../data/members'
import { positions } from '../data/nearby'
import { follows } from '../data/relations'
import type { Call } from '../routing'
import { Refusal, whole } from '../routing'
import { distanceText, findableMembers } from './nearby'

const PAGE_SIZE = 15
const BY_DISTANCE = 2

/** Rankings that administrators have set up. Type 1 has a single page, type 2 is sorted by distance. */
const rankings = [
  { id: 1, type: 0, title: '新人榜' },
  { id: 2, type: BY_DISTANCE, title: '离我最近' },
  { id: 3, type: 1, title: '人气榜' },
]

const row = ({ uid, avatar, gender, nickname, bio }: typeof members.$inferSelect): RankedMember => ({ url: `member/index?uid=${uid}`, avatar, gender, nickname, summary: bio, distance: '' })

/** Empty for members without a stored position. */
function nearest(call: Call, start: number): RankedMember[] {
  // Uses only the stored position, so visitors get an empty list here even if they send
  // coordinates.
  const here = call.member && call.data.find(positions, { uid: call.member.uid })
  if (!here)
    return []
  // Everyone is sorted before the slice, because the query knows no distances; uid settles ties so
  // that pages don't overlap.
  return findableMembers(call)
    .map(({ member, place }) => ({ member, km: distance(here, place) }))
    .sort((one, other) => one.km - other.km || one.member.uid - other.member.uid)
    .slice(start, start + PAGE_SIZE)
    .map(({ member, km }) => ({ ...row(member), distance: distanceText(km) }))
}

export function rankingPage(call: Call): RankingReply {
  const { data, params } = call
  const ranking = rankings.find(({ id }) => id === whole(params.id))
  if (!ranking)
    throw new Refusal('榜单不存在', { redirect: '' })
  const { id, type, title } = ranking
  const start = (Math.max(1, whole(params.page)) - 1) * PAGE_SIZE
  const followers = sql`(SELECT count(*) FROM ${follows} f WHERE f.fuid = ${members.uid})`
  // Type 0 sorts by uid alone, newest first; type 1 puts the follower count before it. Being a
  // function, the query doesn't run for a ranking by distance.
  const found = () => data.db.select().from(members).where(whereActive)
    .orderBy(...type ? [desc(followers)] : [], desc(members.uid)).limit(PAGE_SIZE).offset(start).all().map(row)
  return { title, ranking: { id, type }, members: type === BY_DISTANCE ? nearest(call, start) : found() }
}
