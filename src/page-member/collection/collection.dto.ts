import type { Moment } from '@/components/moments/moment/moment.dto'
import type { SingleMessage } from '@/shared/chat'

/** The type of a favourite. */
export type CollectionKind = 'html' | 'text' | 'video' | 'image' | 'album' | 'location' | 'audio' | 'transfer' | 'redpacket'

export interface CollectionItem {
  id: number
  /** a style class, empty for none */
  icon: string
  type: CollectionKind
  /** a one-line summary of the content */
  remark: string
  comefrom: string
  /** the member's own name for it */
  name: string
  datetime: string
}

export interface CollectionList {
  title: string
  collections: CollectionItem[]
  pagesize: number
}

/** A moment saved as a favourite. Its `id` is 0 if the moment was deleted. */
export type SavedMoment = Pick<Moment, 'id'> & Partial<Pick<Moment, 'avatar' | 'nickname' | 'datetime' | 'content' | 'pics' | 'vid' | 'views' | 'praise' | 'comment'>>

export type CollectionDetail = {
  id: number
  /** opens the source */
  url: string
  datetime: string
  name: string
} & ({ type: 'album', basic: 'album', source: SavedMoment } | { type: Exclude<CollectionKind, 'album'>, basic: 'message', source: SingleMessage })
