/*
 * Answers the search page: a GET returns the form with its filters, a POST searches. The kind
 * named in the request is searched alone, otherwise every kind is, and hits and totals come back
 * by kind.
 */
import type { SearchKind, SearchPageData, SearchReply } from '../../src/pages/search/index/search.dto'
import { finders } from '../discovery/search'
import type { Call, Routes } from '../routing'
import { isRecord, Refusal, signedIn, text } from '../routing'

const title = '搜索'
const searchtypes: Record<SearchKind, string> = { member: '用户', group: '群组', album: '动态', chatlog: '聊天记录' }
/**
 * The key order of `searchtypes` is also the order in which `search` prefers kinds.
 */
const searchKinds = Object.keys(searchtypes) as SearchKind[]

const page: SearchPageData = {
  title,
  searchtypes,
  searchcol: 4,
  screenOut: true,
  formFields: [
    { id: 'gender', type: 'radio', name: '性别', value: '0', items: [{ value: 0, label: '不限' }, { value: 1, label: '男' }, { value: 2, label: '女' }] },
    { id: 'online', type: 'radio', name: '状态', value: '0', items: [{ value: 0, label: '不限' }, { value: 1, label: '在线' }] },
    { id: 'reside', type: 'city', name: '所在地', desc: '不限', field: 'city' },
  ],
}

function search(call: Call): SearchReply {
  const me = signedIn(call)
  const keyword = text(call.params.keyword)
  // An unknown or absent kind becomes undefined and means searching all of them.
  const asked = searchKinds.find(kind => kind === call.params.searchtype)
  // A keyword is required, except in a member search with filters, which can narrow the result by
  // themselves.
  if (!keyword && !(asked === 'member' && isRecord(call.params.screens)))
    throw new Refusal('请输入关键字进行搜索')
  const answers = (asked ? [asked] : searchKinds).map(kind => ({ kind, ...finders[kind](call, me, keyword) }))
  // `searchtype` is the first kind with hits: totals of 0 members, 3 groups and 5 albums select
  // groups. With no hits at all it is the first kind searched.
  return {
    title,
    keyword,
    searchtype: (answers.find(({ total }) => total) ?? answers[0]!).kind,
    result: Object.fromEntries(answers.map(({ kind, hits }) => [kind, hits])),
    totals: Object.fromEntries(answers.map(({ kind, total }) => [kind, total])),
  }
}

export const routes: Routes = {
  search: call => call.method === 'GET' ? page : search(call),
}
