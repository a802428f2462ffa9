import type { FormField } from '@/components/forms/diyform/fields'
import type { Moment } from '@/components/moments/moment/moment.dto'

interface MemberHit {
  uid: number
  avatar: string
  nickname: string
  online: 0 | 1
  profiles: string[]
  bio: string
}

interface GroupHit {
  id: number
  pic: string
  name: string
  description: string
}

interface ChatHit {
  /** opened by a tap */
  url: string
  avatar: string
  nickname: string
  /** 0 in a private chat */
  gid: number
  groupname: string
  /** plain text */
  messagesp: string
  datetime: string
}

export interface SearchHits {
  member: MemberHit[]
  group: GroupHit[]
  album: Moment[]
  chatlog: ChatHit[]
}

export type SearchKind = keyof SearchHits

/** The kinds of content that can be searched. */
export interface SearchPageData {
  title: string
  /** labels in the order of the tabs */
  searchtypes: Partial<Record<SearchKind, string>>
  /** number of columns in the list of kinds */
  searchcol: number
  /** members can be filtered by the fields of a form */
  screenOut: boolean
  formFields: FormField[]
}

export interface SearchReply {
  title: string
  keyword: string
  /** kind whose tab is shown first */
  searchtype: SearchKind
  result: Partial<SearchHits>
  /** total numbers of results, if `result` only contains the first page */
  totals?: Partial<Record<SearchKind, number>>
}
