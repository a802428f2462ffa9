/*
 * Finds operators for a member and members for an operator. Suggestions are filtered and ranked in
 * memory, because the rating and the number of served members are computed per operator, while the
 * two keyword searches run as a single limited query. An empty keyword finds nothing.
 */
import { eq, ne, sql } from 'drizzle-orm'
import type { FoundUser, OperatorProfile } from '../../src/page-operator/operator.dto'
import { applyStates } from '../../src/shared/operators'
import { containsKeyword } from '../base/containsKeyword'
import type { Data } from '../base/database'
import { members, whereActive } from '../data/members'
import { activeBinding, operators } from '../data/operators'
import { isBlockedEitherWay } from '../data/relations'
import { rightsOf } from '../members/memberGroups'
import { Refusal, whole } from '../routing'
import { findOperator, isFullyBooked, profileOf } from './profiles'

const MAX_FOUND = 20
const MAX_SUGGESTED = 5

/** The best-rated operators who can accept this member. */
export function suggestOperators(data: Data, uid: number): OperatorProfile[] {
  const binding = activeBinding(data, uid)
  if (binding)
    throw new Refusal('您已有专属运营师', { data: { code: 'already_bound', current_operator_uid: binding.operator } })
  // The rows are certified already, but findOperator also drops those whose account is inactive.
  // Sorting comes before the cut to five; the other way round, a top-rated operator in sixth place
  // of the table would never be suggested.
  return data.rows(operators, { status: applyStates.certified })
    .filter(operator => operator.uid !== uid && findOperator(data, operator.uid) && !isFullyBooked(data, operator.uid) && !isBlockedEitherWay(data, uid, operator.uid))
    .map(operator => profileOf(data, operator.uid)!)
    .sort((one, other) => (other.rating_avg ?? 0) - (one.rating_avg ?? 0))
    .slice(0, MAX_SUGGESTED)
}

/** Finds certified operators by nickname, account number or uid. */
export function searchOperators(data: Data, keyword: string): OperatorProfile[] {
  if (!keyword)
    return []
  // Looser than the suggestions: full operators, blocked ones and the searcher can turn up too,
  // and the profile's is_full tells the app about the first. Nicknames match in part, account
  // numbers as a whole but in either case, and uids exactly.
  const found = data.db.select({ uid: operators.uid }).from(operators).innerJoin(members, eq(members.uid, operators.uid))
    .where(sql`${eq(operators.status, applyStates.certified)} AND ${whereActive} AND (${containsKeyword(members.nickname, keyword)} OR lower(${members.userid}) = ${keyword.toLowerCase()} OR ${members.uid} = ${whole(keyword)})`)
    .limit(MAX_FOUND).all()
  // The join has found both an operator row and a member row for each uid, the two things without
  // which a profile would be null.
  return found.map(({ uid }) => profileOf(data, uid)!)
}

/** Finds members whom an operator can invite, by nickname or account number. */
export function searchMembers(data: Data, operator: number, keyword: string): FoundUser[] {
  if (!keyword)
    return []
  // Unlike the search for operators, this one doesn't match uids. Members who already have an
  // operator are listed as well; they are refused only when the invitation is sent.
  const found = data.db.select().from(members)
    .where(sql`${ne(members.uid, operator)} AND ${whereActive} AND (${containsKeyword(members.nickname, keyword)} OR lower(${members.userid}) = ${keyword.toLowerCase()})`)
    .limit(MAX_FOUND).all()
  return found.map(member => ({ uid: member.uid, nickname: member.nickname, avatar: member.avatar, member_level_title: rightsOf(member).title, velmora_id: member.userid }))
}
