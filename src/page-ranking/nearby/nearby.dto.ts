import type { NearData } from '@/components/members/nears/nears.dto'

/** The profile that members nearby see. Pictures are stored paths. */
export interface NearbyProfile {
  nickname: string
  occupation: string
  /** 1 man, 2 woman, 0 not given */
  gender: number
  birthyear: number
  birthmonth: number
  /** 0 not given */
  birthday: number
  /** cm */
  height: number
  /** kg */
  weight: number
  cover: string
  pics: string[]
  /** can't be changed here */
  residecity: string
}

/** The reply of "ranking/nearby". */
export interface NearbyPage {
  title: string
  neardata: NearData
  nearinfo: {
    id: number
    gender: number
    /** addresses of the profile's pictures */
    cover: string
    pics: string[]
    /** 1 when the profile is complete */
    status: number
  }
  profile: NearbyProfile
  shareinfo?: { title: string, url: string, cover: string, desc: string }
}
