/** Somebody nearby. */
export interface NearbyMember {
  /** what a tap opens */
  url: string
  /** portrait picture, empty for none */
  cover: string
  avatar: string
  pics: string[]
  /** a style class for the picture */
  extra: string
  nickname: string
  /** 1 man, 2 woman, 0 not given */
  gender: number
  online: boolean
  occupation: string
  /** years, 0 not given */
  age: number
  /** what else there is to tell, in a few words each */
  profiles: string[]
}

export interface OccupationCategory {
  title: string
  tags: string[]
}

/** The reply of "ranking/nears". */
export interface NearsReply {
  members: NearbyMember[]
  occupations?: OccupationCategory[]
  /** the filter that the server applied */
  gender: number
  /** The server knows where the member is. */
  hasPosition: boolean
}

/** A first page that came along with something else. */
export interface NearData {
  members: NearbyMember[]
  occupations: OccupationCategory[]
  viewgender: number
  hasposition: boolean
  /** ms between two looks at where the member is, 0 for one look only */
  interlocation: number
}
