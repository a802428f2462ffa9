export type MaterialKind = 'image' | 'video' | 'file'

/** A picture, video or file of a material. */
export interface MaterialMedia {
  type: MaterialKind
  url: string
  /** where it is shown from, which may be another address than the one that is kept */
  showUrl: string
  name: string
  /** the address of a video's cover */
  poster?: string
  /** where the server has stored it */
  path?: string
  vid?: number
}

/** Servers leave out what can be told from the address. */
export type GivenMedia = Partial<Omit<MaterialMedia, 'type'>> & { type?: string, src?: string }

/** What a group keeps for its members to pass on. */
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
  /** 0 or less for all, and for one that isn't stored yet */
  id: number
  name: string
}

/** As the editor loads a material. */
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
  /** of the first media, else "text" */
  type: MaterialKind | 'text'
}

/** How the routes of the library answer. */
export interface LibraryReply<Payload = undefined> {
  /** left out where the data says enough */
  status?: boolean
  message?: string
  data?: Payload
}
