/** A member nearby. */
export interface NearbyMember {
  /** opened by a tap */
  url: string
  /** address of a photo; empty for none */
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
  /** further facts, a few words each */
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
  /** the gender filter that the server applied */
  gender: number
  /** the server knows the member's position */
  hasPosition: boolean
}

/** A first page that the parent has loaded with other data. */
export interface NearData {
  members: NearbyMember[]
  occupations: OccupationCategory[]
  viewgender: number
  hasposition: boolean
  /** ms between two updates of the member's position; 0 to update it only once */
  interlocation: number
}
