import type { Moment } from '@/components/moments/moment/moment.dto'
import type { FormField } from '@/components/forms/diyform/fields'

export interface MemberHit {
  uid: number
  avatar: string
  nickname: string
  online: 0 | 1
  profiles: string[]
  bio: string
}

export interface GroupHit {
  id: number
  pic: string
  name: string
  description: string
}

export interface ChatHit {
  /** where a tap leads */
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

/** What can be searched here. */
export interface SearchPageData {
  title: string
  /** labels, in the order in which they are shown */
  searchtypes: Partial<Record<SearchKind, string>>
  /** columns of the chooser of kinds */
  searchcol: number
  /** members can be narrowed by the fields of a form */
  screenOut: boolean
  formFields: FormField[]
}

export interface SearchReply {
  title: string
  keyword: string
  /** the kind to show first */
  searchtype: SearchKind
  result: Partial<SearchHits>
  /** how many there are of each kind, when `result` only holds a page of them */
  totals?: Partial<Record<SearchKind, number>>
}
