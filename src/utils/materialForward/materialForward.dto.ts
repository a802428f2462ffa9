export type MaterialKind = 'image' | 'video' | 'file'

/** A picture, video or file of a material. */
export interface MaterialMedia {
  type: MaterialKind
  url: string
  /** the address for display, which may differ from the stored one */
  showUrl: string
  name: string
  /** the address of a video's cover */
  poster?: string
  /** path on the server */
  path?: string
  vid?: number
}

/** Media from a server, which may leave out fields that can be derived from the address. */
export type GivenMedia = Partial<Omit<MaterialMedia, 'type'>> & { type?: string, src?: string }

/** An entry of a group's material library, which members can forward. */
export interface MaterialItem {
  id: number
  /** 0 in review, 1 approved, 2 refused */
  status: number
  /** 1 pinned */
  top: number
  title?: string
  content: string
  media: Record<MaterialKind, MaterialMedia[]>
  /** seconds */
  dateline: number
  avatar: string
  nickname: string
}

export interface MaterialCategory {
  /** 0 or less for "all" and for new categories */
  id: number
  name: string
}

/** A material as the editor loads it. */
export interface LoadedMaterial {
  content: string
  /** 0 for none */
  cid: number
  category: string
  media: GivenMedia[]
}

export interface MaterialDraft {
  /** 0 for a new one */
  id: number
  /** the library */
  mid: number
  cid: number
  content: string
  category: MaterialCategory
  media: MaterialMedia[]
  /** type of the first media, or "text" without media */
  type: MaterialKind | 'text'
}

/** The replies of the library's routes. */
export interface LibraryReply<Payload = undefined> {
  /** may be absent when there is data */
  status?: boolean
  message?: string
  data?: Payload
}
