/*
 * Finds members, groups, moments and chat messages for a keyword, and returns one page of hits
 * with the total. A caller takes the finder for a search kind from `finders`; each finder puts
 * what the searching member may see into its SQL condition. Members and groups are matched,
 * counted and paged by the database. Moments and messages may hold HTML, so SQL merely narrows
 * them down, and their plain text is compared in memory before paging.
 */
import type { SQLWrapper } from 'drizzle-orm'
import { and, desc, eq, gt, inArray, isNotNull, isNull, ne, or, sql } from 'drizzle-orm'
import type { SearchHits, SearchKind } from '../../src/pages/search/index/search.dto'
import { kinds } from '../../src/shared/chat'
import { containsKeyword } from '../base/containsKeyword'
import { timeText } from '../base/dates'
import { plainText } from '../chat/chatHtml'
import { nameFor } from '../chat/messages'
import { deletions, messages, participants } from '../data/conversations'
import { groupMembers, groups } from '../data/groups'
import type { Member } from '../data/members'
import { findMember, whereFindable, memberSettings, members } from '../data/members'
import { moments } from '../data/moments'
import { friendships } from '../data/relations'
import { isByVisibleAuthor, momentRecord, visibleTo } from '../moments/moments'
import { paged, pagesOf } from '../paging'
import type { Call } from '../routing'
import { isRecord, text, whole } from '../routing'

interface Results<Hit> {
  hits: Hit[]
  /** on all pages */
  total: number
}

/**
 * The count wraps the whole query as a subquery before `paged` takes its page, so `total` covers
 * every match: with 30 matches and 20 to a page, page 2 gives 10 hits and a total of 30.
 */
function pageOfHits<Row, Hit>(call: Call, query: SQLWrapper & Parameters<typeof paged<Row>>[1], hitOf: (row: Row) => Hit): Results<Hit> {
  const { total } = call.data.db.get<{ total: number }>(sql`select count(*) as total from ${query}`)
  return { hits: paged(call, query).list.map(hitOf), total }
}

/** The condition for the filters of the search form; fields that aren't set don't filter. */
function matchesFilters({ data, params }: Call) {
  // Anything but a record counts as an empty form. All conditions are then undefined, and `and`
  // adds nothing to the query.
  const { gender, online, resideprovince, residecity } = isRecord(params.screens) ? params.screens : {}
  return and(
    whole(gender) ? eq(members.gender, whole(gender)) : undefined,
    whole(online) ? inArray(members.uid, data.outbox.onlineUids()) : undefined,
    text(resideprovince) ? eq(members.resideprovince, text(resideprovince)) : undefined,
    text(residecity) ? eq(members.residecity, text(residecity)) : undefined,
  )
}

/** Matches a keyword that is exactly a member's mobile number, account name or uid. */
export const hasNumber = (keyword: string) => or(eq(members.mobile, keyword), eq(sql`lower(${members.userid})`, keyword.toLowerCase()), eq(members.uid, whole(keyword)))

/** Finds friends by name, and other members unless they have opted out. Numbers must match in full. */
function findMembers(call: Call, me: Member, keyword: string) {
  // The left join finds a friendship row of the searching member or leaves nulls, so a filled uid
  // means friend.
  const isFriend = isNotNull(friendships.uid)
  // Friends are also found by the remark that the searching member gave them. For others the
  // remark is null and the nickname decides.
  const isNamed = or(containsKeyword(members.nickname, keyword), containsKeyword(friendships.remark, keyword))
  // Friends pass by name even when they have opted out, but a number needs `whereFindable` in any
  // case. The left join to the settings keeps members who have no settings row. An empty remark
  // becomes null through `nullif`, so the nickname shows instead. Friends come first, and the uid
  // gives the rest a fixed order, without which pages could overlap.
  return pageOfHits(call, call.data.db
    .select({ uid: members.uid, avatar: members.avatar, nickname: sql<string>`coalesce(nullif(${friendships.remark}, ''), ${members.nickname})`, bio: members.bio, residecity: members.residecity })
    .from(members)
    .leftJoin(friendships, and(eq(friendships.uid, me.uid), eq(friendships.fuid, members.uid)))
    .leftJoin(memberSettings, eq(memberSettings.uid, members.uid))
    .where(and(ne(members.uid, me.uid), isByVisibleAuthor(call.data, members.uid, me), or(isFriend, whereFindable), or(isNamed, and(whereFindable, hasNumber(keyword))), matchesFilters(call)))
    .orderBy(desc(isFriend), members.uid), ({ residecity, ...member }) => ({
    ...member,
    online: call.data.isOnline(member.uid) ? 1 as const : 0 as const,
    profiles: residecity ? [residecity] : [],
  }))
}

/** Finds groups; hidden ones only for their members. */
function findGroups(call: Call, me: Member, keyword: string) {
  // Kept apart from the matches in tags and description because it also sorts: groups found by
  // name precede those found by the other two.
  const isNamed = containsKeyword(groups.name, keyword)
  // The join adds the searching member's own membership. Its uid is null for outsiders, which
  // shuts them out of hidden groups and sorts joined groups to the top.
  return pageOfHits(call, call.data.db
    .select({ id: groups.id, pic: groups.pic, name: groups.name, description: groups.description })
    .from(groups)
    .leftJoin(groupMembers, and(eq(groupMembers.gid, groups.id), eq(groupMembers.uid, me.uid)))
    .where(and(or(eq(groups.ishide, false), isNotNull(groupMembers.uid)), or(isNamed, containsKeyword(groups.tags, keyword), containsKeyword(groups.description, keyword))))
    .orderBy(desc(isNotNull(groupMembers.uid)), desc(isNamed), desc(groups.id)), group => group)
}

const isIn = (text: string, keyword: string) => text.toLowerCase().includes(keyword.toLowerCase())

/** Preselects HTML texts in SQL, which can't ignore tags and entities; `pageOfTextHits` then checks the plain text. */
const mayContain = (html: SQLWrapper, keyword: string) => and(...keyword.split(/[<>&"'\s]+/).map(word => containsKeyword(html, word)))

/**
 * Filters before paging; otherwise false candidates would leave gaps in the pages and inflate the
 * total. For the keyword "甲 < 乙" SQL asks for 甲 and 乙 anywhere in the HTML, and `isMatch` then
 * insists on the exact phrase. `hitOf` runs just for the rows of the page, which spares lookups
 * for the others.
 */
function pageOfTextHits<Row, Hit>(call: Call, candidates: Row[], isMatch: (row: Row) => boolean, hitOf: (row: Row) => Hit): Results<Hit> {
  const rows = candidates.filter(isMatch)
  return { hits: paged(call, pagesOf(rows)).list.map(hitOf), total: rows.length }
}

function findMoments(call: Call, me: Member, keyword: string) {
  const candidates = call.data.db
    .select()
    .from(moments)
    .where(and(visibleTo(call.data, me), or(mayContain(moments.content, keyword), containsKeyword(moments.tags, keyword))))
    .orderBy(desc(moments.id)).all()
  // Tags are compared as they are stored, while the content first loses its HTML.
  return pageOfTextHits(call, candidates, ({ content, tags }) => isIn(plainText(content), keyword) || isIn(tags, keyword), moment => momentRecord(call.data, me, moment))
}

const CHARACTERS_BEFORE = 10

/** A result shows one line, so a long text is cut shortly before the keyword. */
function excerpt(line: string, keyword: string): string {
  // With the keyword at index 25 the excerpt starts at 15, after an ellipsis. At index 10 or less
  // `start` isn't positive and the line stays whole, as it does when the keyword isn't found.
  const start = line.toLowerCase().indexOf(keyword.toLowerCase()) - CHARACTERS_BEFORE
  return start > 0 ? `…${line.slice(start)}` : line
}

/** Searches the member's conversations, without messages that they have deleted. */
function findMessages(call: Call, me: Member, keyword: string) {
  const { data } = call
  // The participant row carries the member's own view of a conversation: messages up to the id in
  // `cleared` are left out, and so are those with a row in `deletions`. Groups are joined for the
  // type 'group' alone, because in a private chat `cid` is a member's uid and might equal the id
  // of some group.
  const candidates = data.db
    .select({ mid: messages.id, uid: messages.uid, message: messages.message, addtime: messages.addtime, type: participants.type, cid: participants.cid, groupname: groups.name })
    .from(participants)
    .innerJoin(messages, and(eq(messages.key, participants.key), gt(messages.id, participants.cleared)))
    .leftJoin(groups, and(eq(participants.type, 'group'), eq(groups.id, participants.cid)))
    .leftJoin(deletions, and(eq(deletions.uid, me.uid), eq(deletions.mid, messages.id)))
    .where(and(eq(participants.uid, me.uid), isNull(deletions.mid), inArray(messages.highmode, [kinds.plain, kinds.text]), mayContain(messages.message, keyword)))
    .orderBy(desc(messages.id)).all()
  return pageOfTextHits(call, candidates, ({ message }) => isIn(plainText(message), keyword), ({ mid, uid, message, addtime, type, cid, groupname }) => {
    // Zero marks a private chat for the lookups below and in the hit itself.
    const gid = type === 'group' ? cid : 0
    // In a private chat the result always shows the other member, so that it is clear which chat it is.
    const shown = findMember(data, gid ? uid : cid)
    // The name shown in a private chat is the other member's even for one's own messages, hence
    // the prefix 我： on those. If the member no longer exists, name and avatar are empty but the
    // hit remains.
    return {
      url: `dialog/index?cid=${cid}&type=${type}&mid=${mid}`,
      avatar: shown?.avatar ?? '',
      nickname: shown ? nameFor(data, me, shown, gid) : '',
      gid,
      groupname: groupname ?? '',
      messagesp: `${!gid && uid === me.uid ? '我：' : ''}${excerpt(plainText(message), keyword)}`,
      datetime: timeText(addtime),
    }
  })
}

/**
 * The mapped type demands a finder for each kind, with hits of that kind's own type.
 */
export const finders: { [Kind in SearchKind]: (call: Call, me: Member, keyword: string) => Results<SearchHits[Kind][number]> } = {
  member: findMembers,
  group: findGroups,
  album: findMoments,
  chatlog: findMessages,
}
