export interface RankedMember {
  /** opened by a tap */
  url: string
  avatar: string
  /** 1 man, 2 woman, 0 not given */
  gender: number
  nickname: string
  summary: string
  /** formatted; only in a list by distance */
  distance: string
}

/** Reply of "ranking". */
export interface RankingReply {
  title: string
  /** type 1: one page only; 2: by distance from the member */
  ranking: { id: number, type: number }
  members: RankedMember[]
}
